// Completes the text in a search field by finding the entries of a fixed list that start with it. The list is an index
// of three files in the main bundle.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWTypeAhead : public NSObject {
  OBJECT(QWTypeAhead, NSObject)
  void init(const String& name);
  void dealloc() override;

  PROPERTY(String, name, setName)  // the name of the index

  // Ignores case, accents, spaces and punctuation. The range counts positions in the index. If the prefix is longer
  // than those in the index, words that don't match are removed from the result, so it may be shorter than the range
  // although more words follow.
  Ref<NSMutableArray> stringsWithPrefixRange(const String& prefix, NSRange range) const;
  Ref<NSMutableArray> stringsWithPrefix(const String& prefix) const;  // all matching entries
  uint64_t numberOfStringsWithPrefix(const String& prefix) const;     // an upper limit: includes words that don't match

  static String formatStringForIndexation(const String& text);  // "Alba, Part 2" becomes "albapart2"

 private:
  String opened_;  // the name of the index that this object has opened
};
