#include "platform/Foundation/Files/NSUserDefaults.h"

#include "platform/Foundation/Archives/NSPropertyListSerialization.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/ProgramEnd.h"

IMPLEMENT(NSUserDefaults)

Ref<NSUserDefaults> NSUserDefaults::standardUserDefaults() {
  static auto& lock = *new std::mutex;
  static auto& standard = *new Ref<NSUserDefaults>;
  // Saves changes when the program ends, even if the object is never destroyed.
  [[maybe_unused]] static const bool isRegistered = whenProgramEnds([] {
    std::lock_guard guard(lock);
    if (standard) standard->synchronize();
  });
  auto path = NSHomeDirectory()->stringByAppendingPathComponent("Preferences.plist");
  std::lock_guard guard(lock);
  if (!standard || !equal(standard->path_, path)) standard = make<NSUserDefaults>(path);
  return standard;
}

void NSUserDefaults::init(const String& path) {
  path_ = path;
  values_ = make<NSMutableDictionary>();
  readFile();
}

// Reads the file at the first call. If it can't be opened, each further call tries again. Changes that were made
// meanwhile replace the values from the file.
bool NSUserDefaults::readFile() const {
  if (isRead_) return true;
  Ref<NSError> error;
  auto exists = NSFileManager::defaultManager()->fileExistsAtPath(path_);
  if (auto stored = exists ? dictionaryWithContentsOfFile(path_, &error) : nullptr) {
    values_->setDictionary(stored);
    for (auto& [key, value] : changesBeforeRead_) storeValue(value, key);
  } else if (error) {
    NSLog("The user defaults in %@ can't be read: %@", path_, error->localizedDescription());
    if (error->isSystemError()) return false;
    NSData::markFileAsDamaged(path_);
  }
  changesBeforeRead_.clear();
  return isRead_ = true;
}
void NSUserDefaults::storeValue(const Object& value, const String& key) const {
  value ? values_->setObjectForKey(value, key) : values_->removeObjectForKey(key);
}

void NSUserDefaults::setObjectForKey(const Object& value, const String& key) {
  if (!value) return removeObjectForKey(key);
  if (!NSPropertyListSerialization::dataWithPropertyList(value))
    return assertionFailure(format("User defaults can't store the %@ for %@", value->isa().name(), key)->utf8());
  std::lock_guard guard(lock_);
  recordChange(value->copy(), key);
}
void NSUserDefaults::removeObjectForKey(const String& key) {
  std::lock_guard guard(lock_);
  if (!readFile() || values_[key]) recordChange(nullptr, key);
}
void NSUserDefaults::recordChange(const Object& value, const String& key) {
  if (!readFile()) changesBeforeRead_.emplace_back(key, value);
  storeValue(value, key);
  changed_ = true;
}

Object NSUserDefaults::objectForKey(Key key) const {
  std::lock_guard guard(lock_);
  readFile();
  return values_[key];
}
String NSUserDefaults::stringForKey(Key key) const { return as<NSString>(objectForKey(key)); }
int64_t NSUserDefaults::integerForKey(Key key) const { return unboxed<int64_t>(objectForKey(key)); }
bool NSUserDefaults::boolForKey(Key key) const { return unboxed<bool>(objectForKey(key)); }
Dictionary NSUserDefaults::dictionaryRepresentation() const {
  std::lock_guard guard(lock_);
  readFile();
  return as<NSDictionary>(values_->copy());
}

bool NSUserDefaults::synchronize() {
  std::lock_guard guard(lock_);
  if (!changed_) return true;
  if (!readFile()) return false;
  Ref<NSError> error;
  auto folder = path_->stringByDeletingLastPathComponent();
  auto data = NSPropertyListSerialization::dataWithPropertyList(values_, &error);
  changed_ = !data ||
             !NSFileManager::defaultManager()->createDirectoryAtPathWithIntermediateDirectories(folder, &error) ||
             !data->writeToFileAtomically(path_, &error, 0600);  // private: it may contain login data
  if (changed_) NSLog("The user defaults can't be written: %@", error->localizedDescription());
  return !changed_;
}
