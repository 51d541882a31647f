// Shares one reader for each index among all who have it open.
#pragma once
#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAheadStreamReader.h"

class QWTypeAheadStreamReaderManager : public NSObject {
  OBJECT(QWTypeAheadStreamReaderManager, NSObject)
  static Ref<QWTypeAheadStreamReaderManager> defaultManager();

  // Each call is one more holder, and wants its release. The reader goes with the last one.
  QWTypeAheadStreamReader& findOrCreateReaderWithWithNameWordsPathFatPathIndexesPath(const String& name,
                                                                                     const String& wordsPath,
                                                                                     const String& fatPath,
                                                                                     const String& indexesPath);
  void releaseReaderForName(const String& name);
  QWTypeAheadStreamReader* readerForName(const String& name) const;  // null when nobody holds one

 private:
  struct QWManagedTypeAheadStreamReader {
    std::unique_ptr<QWTypeAheadStreamReader> reader;
    int holders = 0;
  };
  std::unordered_map<uint64_t, QWManagedTypeAheadStreamReader> readers_;
};
