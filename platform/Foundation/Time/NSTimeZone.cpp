/*
 * Keeps time zones as names and creates ICU's zone from the name whenever an offset is needed. The
 * system's zone and the one chosen by the program are shared by all threads under one lock.
 */
#include "platform/Foundation/Time/NSTimeZone.h"

#include <mutex>

#include "platform/Foundation/Text/ICU.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(NSTimeZone)

namespace {

struct SharedZones {
  std::mutex lock;
  Ref<NSTimeZone> system, chosen;
};

}  // namespace

// Never destroyed, so the zones can still be used while other static objects are destroyed at
// exit.
static SharedZones& sharedZones = *new SharedZones;

Ref<NSTimeZone> NSTimeZone::timeZoneWithName(const String& name) {
  std::unique_ptr<icu::TimeZone> icuZone(icu::TimeZone::createTimeZone(icuText(*name)));
  // ICU doesn't report an unknown name as an error but returns its "unknown" zone.
  if (*icuZone == icu::TimeZone::getUnknown()) return {};
  auto zone = make<NSTimeZone>();
  zone->name_ = name;
  return zone;
}
static Ref<NSTimeZone> readSystemZone() {
  std::unique_ptr<icu::TimeZone> zone(icu::TimeZone::detectHostTimeZone());
  icu::UnicodeString name;
  auto systemZone = NSTimeZone::timeZoneWithName(stringFromICU(zone->getID(name)));
  return systemZone ? systemZone : NSTimeZone::timeZoneWithName("UTC");
}
Ref<NSTimeZone> NSTimeZone::systemTimeZone() {
  std::lock_guard guard(sharedZones.lock);
  // Runs with the lock held, so `readSystemZone` must not call a function that takes it again.
  if (!sharedZones.system) sharedZones.system = readSystemZone();
  return sharedZones.system;
}
void NSTimeZone::resetSystemTimeZone() {
  std::lock_guard guard(sharedZones.lock);
  sharedZones.system = {};
}
// The inner block releases the lock before `systemTimeZone` takes it. The mutex isn't recursive,
// so holding it here would block the thread forever.
Ref<NSTimeZone> NSTimeZone::defaultTimeZone() {
  {
    std::lock_guard guard(sharedZones.lock);
    if (sharedZones.chosen) return sharedZones.chosen;
  }
  return systemTimeZone();
}
void NSTimeZone::setDefaultTimeZone(const Ref<NSTimeZone>& zone) {
  std::lock_guard guard(sharedZones.lock);
  // A null zone removes the choice, and the system's zone is the default again.
  sharedZones.chosen = zone;
}

int64_t NSTimeZone::secondsFromGMTForDate(const Date& date) const {
  std::unique_ptr<icu::TimeZone> zone(newIcuZone(*this));
  UErrorCode error = U_ZERO_ERROR;
  int raw = 0, summer = 0;
  // `false` says that the date is in GMT, not local time. Both offsets are in milliseconds: in
  // Paris in July, 3600000 + 3600000 gives 7200 seconds.
  zone->getOffset(icuDate(*date), false, raw, summer, error);
  return (raw + summer) / 1000;
}
bool NSTimeZone::isEqual(const Object& other) const {
  auto zone = as<NSTimeZone>(other);
  return zone && equal(zone->name_, name_);
}
