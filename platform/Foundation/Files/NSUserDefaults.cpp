#include "platform/Foundation/Files/NSUserDefaults.h"

#include <cstdlib>

#include "platform/Foundation/Archives/NSPropertyListSerialization.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSFileManager.h"

IMPLEMENT(NSUserDefaults)

Ref<NSUserDefaults> NSUserDefaults::standardUserDefaults() {
  static auto& lock = *new std::mutex;
  static auto& standard = *new Ref<NSUserDefaults>;
  static const int atEnd = atexit([] { standard = nullptr; });
  (void)atEnd;
  auto path = NSHomeDirectory()->stringByAppendingPathComponent("Preferences.plist");
  std::lock_guard guard(lock);
  if (!standard || !equal(standard->path_, path)) standard = make<NSUserDefaults>(path);
  return standard;
}

void NSUserDefaults::init(const String& path) {
  path_ = path;
  values_ = make<NSMutableDictionary>();
  if (!NSFileManager::defaultManager()->fileExistsAtPath(path)) return;
  Ref<NSError> error;
  if (auto stored = dictionaryWithContentsOfFile(path, &error)) return values_->setDictionary(stored);
  NSLog("The user defaults in %@ can't be read: %@", path, error->localizedDescription());
  NSData::keepDamagedFile(path);
}

void NSUserDefaults::setObjectForKey(const Object& value, const String& key) {
  if (!value) return removeObjectForKey(key);
  if (!NSPropertyListSerialization::dataWithPropertyList(value))
    return assertionFailure(format("User defaults can't hold the %@ for %@", value->isa().name(), key)->utf8());
  std::lock_guard guard(lock_);
  values_->setObjectForKey(value->copy(), key);
  changed_ = true;
}
void NSUserDefaults::removeObjectForKey(const String& key) {
  std::lock_guard guard(lock_);
  changed_ |= bool(values_[key]);
  values_->removeObjectForKey(key);
}

Object NSUserDefaults::objectForKey(Key key) const {
  std::lock_guard guard(lock_);
  return values_[key];
}
String NSUserDefaults::stringForKey(Key key) const { return as<NSString>(objectForKey(key)); }
int64_t NSUserDefaults::integerForKey(Key key) const { return unboxed<int64_t>(objectForKey(key)); }
bool NSUserDefaults::boolForKey(Key key) const { return unboxed<bool>(objectForKey(key)); }
Dictionary NSUserDefaults::dictionaryRepresentation() const {
  std::lock_guard guard(lock_);
  return as<NSDictionary>(values_->copy());
}

bool NSUserDefaults::synchronize() {
  std::lock_guard guard(lock_);
  if (!changed_) return true;
  Ref<NSError> error;
  auto folder = path_->stringByDeletingLastPathComponent();
  auto data = NSPropertyListSerialization::dataWithPropertyList(values_, &error);
  changed_ = !data ||
             !NSFileManager::defaultManager()->createDirectoryAtPathWithIntermediateDirectories(folder, &error) ||
             !data->writeToFileAtomically(path_, &error, 0600);  // it may hold what logs the user in
  if (changed_) NSLog("The user defaults can't be written: %@", error->localizedDescription());
  return !changed_;
}
