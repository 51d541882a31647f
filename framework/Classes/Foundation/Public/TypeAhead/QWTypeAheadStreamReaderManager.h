// Shares one reader for each index among all who have it open, on whichever threads.
#pragma once
#include <mutex>

#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAheadStreamReader.h"

class QWTypeAheadStreamReaderManager : public NSObject {
  OBJECT(QWTypeAheadStreamReaderManager, NSObject)
  static Ref<QWTypeAheadStreamReaderManager> defaultManager();

  // Each call is one more holder, and wants its release. The reader goes with the last one.
  const QWTypeAheadStreamReader& findOrCreateReaderWithWithNameWordsPathFatPathIndexesPath(const String& name,
                                                                                           const String& wordsPath,
                                                                                           const String& fatPath,
                                                                                           const String& indexesPath);
  void releaseReaderForName(const String& name);
  // Null when nobody holds one. Whoever reads keeps it until then.
  std::shared_ptr<const QWTypeAheadStreamReader> readerForName(const String& name) const;

 private:
  struct QWManagedTypeAheadStreamReader {
    std::shared_ptr<const QWTypeAheadStreamReader> reader;
    int holders = 0;
  };
  mutable std::mutex lock_;
  std::unordered_map<uint64_t, QWManagedTypeAheadStreamReader> readers_;
};
