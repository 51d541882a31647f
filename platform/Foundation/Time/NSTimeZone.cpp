#include "platform/Foundation/Time/NSTimeZone.h"

#include <mutex>

#include "platform/Foundation/Text/ICU.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(NSTimeZone)

namespace {

struct Shared {
  std::mutex lock;
  Ref<NSTimeZone> system, chosen;
};

}  // namespace

static Shared& shared = *new Shared;

Ref<NSTimeZone> NSTimeZone::timeZoneWithName(const String& name) {
  std::unique_ptr<icu::TimeZone> known(icu::TimeZone::createTimeZone(icuText(*name)));
  if (*known == icu::TimeZone::getUnknown()) return {};
  auto zone = make<NSTimeZone>();
  zone->name_ = name;
  return zone;
}
static Ref<NSTimeZone> readSystemZone() {
  std::unique_ptr<icu::TimeZone> zone(icu::TimeZone::detectHostTimeZone());
  icu::UnicodeString name;
  auto known = NSTimeZone::timeZoneWithName(plain(zone->getID(name)));
  return known ? known : NSTimeZone::timeZoneWithName("UTC");
}
Ref<NSTimeZone> NSTimeZone::systemTimeZone() {
  std::lock_guard guard(shared.lock);
  if (!shared.system) shared.system = readSystemZone();
  return shared.system;
}
void NSTimeZone::resetSystemTimeZone() {
  std::lock_guard guard(shared.lock);
  shared.system = {};
}
Ref<NSTimeZone> NSTimeZone::defaultTimeZone() {
  {
    std::lock_guard guard(shared.lock);
    if (shared.chosen) return shared.chosen;
  }
  return systemTimeZone();
}
void NSTimeZone::setDefaultTimeZone(const Ref<NSTimeZone>& zone) {
  std::lock_guard guard(shared.lock);
  shared.chosen = zone;
}

int64_t NSTimeZone::secondsFromGMTForDate(const Date& date) const {
  std::unique_ptr<icu::TimeZone> zone(newIcuZone(*this));
  UErrorCode error = U_ZERO_ERROR;
  int raw = 0, summer = 0;
  zone->getOffset(icuDate(*date), false, raw, summer, error);
  return (raw + summer) / 1000;
}
bool NSTimeZone::isEqual(const Object& other) const {
  auto zone = as<NSTimeZone>(other);
  return zone && equal(zone->name_, name_);
}
