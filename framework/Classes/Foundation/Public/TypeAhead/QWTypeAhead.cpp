#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAhead.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"
#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAheadStreamReaderManager.h"
#include "platform/Foundation/Files/NSBundle.h"

IMPLEMENT(QWTypeAhead)

void QWTypeAhead::init(const String& name) {
  setName(name);
  opened_ = name;
  if (!name) return;
  auto path = [&](const char* type) {
    auto found = NSBundle::mainBundle()->pathForResourceOfType(name, type);
    if (!found) NSLog("The type-ahead index %@ has no file %@.%s", name, name, type);
    return found;
  };
  QWTypeAheadStreamReaderManager::defaultManager()->findOrCreateReaderWithWithNameWordsPathFatPathIndexesPath(
      name, path("words"), path("fat"), path("indexes"));
}
void QWTypeAhead::dealloc() {
  if (opened_) QWTypeAheadStreamReaderManager::defaultManager()->releaseReaderForName(opened_);
  super::dealloc();
}

String QWTypeAhead::formatStringForIndexation(const String& text) {
  if (!text) return "";
  std::string form;
  auto plain = stringUsingASCIIEncoding(text);
  for (char c : plain->utf8()) {  // tolower() depends on the user's language: in Turkish, I has another small letter
    if (c >= 'A' && c <= 'Z') c |= 32;
    if ((c >= 'a' && c <= 'z') || (c >= '0' && c <= '9')) form += c;
  }
  return form;
}

Ref<NSMutableArray> QWTypeAhead::stringsWithPrefixRange(const String& prefix, NSRange range) const {
  auto found = make<NSMutableArray>();
  auto reader = QWTypeAheadStreamReaderManager::defaultManager()->readerForName(name());
  if (!reader) return found;
  auto form = formatStringForIndexation(prefix);
  for (auto word : reader->getWordsForText(form->utf8(), range)) {
    auto text = make<NSString>(word);
    if (text->utf8() == word && formatStringForIndexation(text)->hasPrefix(form)) found->addObject(text);
  }
  return found;
}
Ref<NSMutableArray> QWTypeAhead::stringsWithPrefix(const String& prefix) const {
  return stringsWithPrefixRange(prefix, {0, UINT64_MAX});
}
uint64_t QWTypeAhead::numberOfStringsWithPrefix(const String& prefix) const {
  auto reader = QWTypeAheadStreamReaderManager::defaultManager()->readerForName(name());
  return reader ? reader->getWordCountForText(formatStringForIndexation(prefix)->utf8()) : 0;
}
