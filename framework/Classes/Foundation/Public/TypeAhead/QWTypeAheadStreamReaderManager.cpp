#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAheadStreamReaderManager.h"

IMPLEMENT(QWTypeAheadStreamReaderManager)

Ref<QWTypeAheadStreamReaderManager> QWTypeAheadStreamReaderManager::defaultManager() {
  static auto& one = *new Ref<QWTypeAheadStreamReaderManager>(make<QWTypeAheadStreamReaderManager>());
  return one;
}

const QWTypeAheadStreamReader&
QWTypeAheadStreamReaderManager::findOrCreateReaderWithWithNameWordsPathFatPathIndexesPath(const String& name,
                                                                                          const String& wordsPath,
                                                                                          const String& fatPath,
                                                                                          const String& indexesPath) {
  std::lock_guard guard(lock_);  // other threads wait, so that an index is only read once
  auto& [reader, holders] = readers_[computeHash(name->utf8())];
  if (!reader) reader = std::make_shared<const QWTypeAheadStreamReader>(wordsPath, fatPath, indexesPath);
  ++holders;
  return *reader;
}
void QWTypeAheadStreamReaderManager::releaseReaderForName(const String& name) {
  std::lock_guard guard(lock_);
  auto found = readers_.find(computeHash(name->utf8()));
  if (found != readers_.end() && --found->second.holders == 0) readers_.erase(found);
}
std::shared_ptr<const QWTypeAheadStreamReader> QWTypeAheadStreamReaderManager::readerForName(const String& name) const {
  std::lock_guard guard(lock_);
  auto found = name ? readers_.find(computeHash(name->utf8())) : readers_.end();
  return found == readers_.end() ? nullptr : found->second.reader;
}
