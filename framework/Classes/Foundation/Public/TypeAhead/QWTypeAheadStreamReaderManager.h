// Shares one reader for each index among all objects and threads that use it.
#pragma once
#include <mutex>

#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAheadStreamReader.h"

class QWTypeAheadStreamReaderManager : public NSObject {
  OBJECT(QWTypeAheadStreamReaderManager, NSObject)
  static Ref<QWTypeAheadStreamReaderManager> defaultManager();

  // Each call must be followed by a call of releaseReaderForName(). The last one destroys the reader.
  const QWTypeAheadStreamReader& findOrCreateReaderWithWithNameWordsPathFatPathIndexesPath(const String& name,
                                                                                           const String& wordsPath,
                                                                                           const String& fatPath,
                                                                                           const String& indexesPath);
  void releaseReaderForName(const String& name);
  // Returns null if the index isn't open. The caller can use the reader even if it is released meanwhile.
  std::shared_ptr<const QWTypeAheadStreamReader> readerForName(const String& name) const;

 private:
  struct QWManagedTypeAheadStreamReader {
    std::shared_ptr<const QWTypeAheadStreamReader> reader;
    int holders = 0;
  };
  mutable std::mutex lock_;
  std::unordered_map<uint64_t, QWManagedTypeAheadStreamReader> readers_;
};
