#include "platform/AddressBook/AddressBook.h"

#include <sys/inotify.h>

#include <thread>

#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/Files/OpenFile.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(AddressBook)

// Tells on the main thread that something in a folder has changed, until it goes.
struct FileWatch {
  FileWatch(const String& folder, std::function<void()> changed)
      : notices(std::make_shared<OpenFile>(inotify_init1(IN_CLOEXEC))),
        folder(inotify_add_watch(notices->descriptor, folder->utf8().c_str(), IN_CLOSE_WRITE | IN_MOVED_TO)) {
    auto tell = std::make_shared<std::function<void()>>(std::move(changed));
    heard = tell;
    std::thread([from = notices, whom = std::weak_ptr(tell)] {
      alignas(inotify_event) char notice[4096];
      while (read(from->descriptor, notice, sizeof notice) > 0 && !whom.expired())
        DispatchQueue::mainQueue()->async([whom] {
          if (auto f = whom.lock()) (*f)();
        });
    }).detach();
  }
  ~FileWatch() {
    heard.reset();
    inotify_rm_watch(notices->descriptor, folder);  // a last notice, with which the thread ends
  }
  std::shared_ptr<OpenFile> notices;
  int folder;
  std::shared_ptr<std::function<void()>> heard;
};

String AddressBook::path() {
  return NSSearchPathForDirectory(NSLibraryDirectory)->stringByAppendingPathComponent("Contacts.vcf");
}
void AddressBook::init() { readFile(); }

static std::string present() {
  auto data = NSData::dataWithContentsOfFile(AddressBook::path());
  return data ? data->string() : "";
}

static std::string textOf(const Ref<ContactCard>& card) {
  std::string text;
  card->write(text);
  return text;
}

void AddressBook::readFile() {
  bool isWhole;
  fileText_ = present();
  cards_ = ContactCard::read(fileText_, isWhole);
  // Somebody may hold, and have changed, a card that is still the same in the file.
  for (auto former = std::exchange(stored_, {}); auto& card : cards_) {
    auto text = textOf(card);
    if (auto same = former.extract(text)) card = same.mapped();
    cardsByText_.emplace(text, card);
  }
  if (isWhole) return;
  NSLog("%@ is damaged; the cards that are whole can be used", path());
  NSData::keepDamagedFile(path());
}
void AddressBook::addRecord(const Ref<ContactCard>& card) {
  if (std::find(cards_.begin(), cards_.end(), card) == cards_.end()) cards_.push_back(card);
}
bool AddressBook::save(Ref<NSError>* error) {
  if (present() != fileText_) return NSError::reportFileError(error, EBUSY, path());
  std::string text;
  decltype(cardsByText_) stored;
  for (auto& card : cards_) {
    auto its = textOf(card);
    text += its;
    stored.emplace(its, card);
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
  if (present() == fileText_) return;
  KeepAlive alive(this);
  readFile();
  if (auto callback = onExternalChange_) callback();
}
