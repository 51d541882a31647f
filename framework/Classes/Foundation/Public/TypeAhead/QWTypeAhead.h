// Completes what somebody types into a search field: the entries of a fixed list that start with it. The list ships as
// an index of three files in the main bundle.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWTypeAhead : public NSObject {
  OBJECT(QWTypeAhead, NSObject)
  void init(const String& name);
  void dealloc() override;

  PROPERTY(String, name, setName)  // of the index

  // Case, accents, spaces and punctuation play no part. The range counts places in the index, some of whose words drop
  // out when the prefix is longer than those that are stored: a page may be short although more words follow.
  Ref<NSMutableArray> stringsWithPrefixRange(const String& prefix, NSRange range) const;
  Ref<NSMutableArray> stringsWithPrefix(const String& prefix) const;  // all of them
  uint64_t numberOfStringsWithPrefix(const String& prefix) const;     // at most: counted before words drop out

  static String formatStringForIndexation(const String& text);  // letters a to z and digits alone: starwarsepisodeiv

 private:
  String opened_;  // the name of the index that this object holds open
};
