#include "platform/AddressBook/AddressBook.h"

#include <sys/inotify.h>

#include <algorithm>
#include <thread>

#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/Files/OpenFile.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(AddressBook)

// Calls a function on the main thread when a file in the folder has changed, until this object is destroyed.
struct FileWatch {
  FileWatch(const String& folder, std::function<void()> changed)
      : inotify(std::make_shared<OpenFile>(inotify_init1(IN_CLOEXEC))),
        folder(inotify_add_watch(inotify->descriptor, folder->utf8().c_str(), IN_CLOSE_WRITE | IN_MOVED_TO)) {
    auto shared = std::make_shared<std::function<void()>>(std::move(changed));
    callback = shared;
    std::thread([from = inotify, callback = std::weak_ptr(shared)] {
      alignas(inotify_event) char event[4096];
      while (read(from->descriptor, event, sizeof event) > 0 && !callback.expired())
        DispatchQueue::mainQueue()->async([callback] {
          if (auto f = callback.lock()) (*f)();
        });
    }).detach();
  }
  ~FileWatch() {
    callback.reset();
    inotify_rm_watch(inotify->descriptor, folder);  // this causes a last event, which ends the thread
  }
  std::shared_ptr<OpenFile> inotify;
  int folder;
  std::shared_ptr<std::function<void()>> callback;
};

String AddressBook::path() {
  return NSSearchPathForDirectory(NSLibraryDirectory)->stringByAppendingPathComponent("Contacts.vcf");
}
void AddressBook::init() { readFile(); }

static std::string currentFileText() {
  auto data = NSData::dataWithContentsOfFile(AddressBook::path());
  return data ? data->string() : "";
}

static std::string textOf(const Ref<ContactCard>& card) {
  std::string text;
  card->write(text);
  return text;
}

void AddressBook::readFile() {
  bool isIntact;
  fileText_ = currentFileText();
  cards_ = ContactCard::read(fileText_, isIntact);
  // Cards that are unchanged in the file keep their objects, because callers may use these and may have edited them.
  for (auto previous = std::exchange(cardsByText_, {}); auto& card : cards_) {
    auto text = textOf(card);
    if (auto same = previous.extract(text)) card = same.mapped();
    cardsByText_.emplace(text, card);
  }
  if (isIntact) return;
  NSLog("%@ is damaged, but its complete cards can be used", path());
  NSData::markFileAsDamaged(path());
}
void AddressBook::addRecord(const Ref<ContactCard>& card) {
  if (std::find(cards_.begin(), cards_.end(), card) == cards_.end()) cards_.push_back(card);
}
bool AddressBook::save(Ref<NSError>* error) {
  if (currentFileText() != fileText_) return NSError::reportFileError(error, EBUSY, path());
  std::string text;
  decltype(cardsByText_) stored;
  for (auto& card : cards_) {
    auto cardText = textOf(card);
    text += cardText;
    stored.emplace(cardText, card);
  }
  if (!make<NSData>(text)->writeToFileAtomically(path(), error)) return false;
  fileText_ = text;
  cardsByText_ = stored;
  return true;
}

void AddressBook::setExternalChangeCallback(std::function<void()> callback) {
  onExternalChange_ = std::move(callback);
  watch_ = onExternalChange_
               ? std::make_shared<FileWatch>(path()->stringByDeletingLastPathComponent(), [this] { rereadIfChanged(); })
               : nullptr;
}
void AddressBook::rereadIfChanged() {
  if (currentFileText() == fileText_) return;
  KeepAlive alive(this);
  readFile();
  if (auto callback = onExternalChange_) callback();
}
