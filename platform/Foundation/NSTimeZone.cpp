/*
 * Looks up time zones by name in ICU and keeps two settings for the whole process: the system
 * zone, detected from the host, and the chosen zone. While no zone is chosen, the default is the
 * system zone.
 */
#include "platform/Foundation/NSTimeZone.h"

#include "platform/Foundation/ICU.h"
#include "platform/Foundation/Setting.h"

IMPLEMENT(NSTimeZone)

static Setting<NSTimeZone>& system() {
  static auto& setting = *new Setting<NSTimeZone>([] {
    std::unique_ptr<icu::TimeZone> zone(icu::TimeZone::detectHostTimeZone());
    icu::UnicodeString name;
    auto known = NSTimeZone::timeZoneWithName(plain(zone->getID(name)));
    // The host may report a zone that ICU can't find by name; UTC then takes its place.
    return known ? known : NSTimeZone::timeZoneWithName("UTC");
  });
  return setting;
}
static Setting<NSTimeZone>& chosen() {
  static auto& setting = *new Setting<NSTimeZone>([] { return Ref<NSTimeZone>(); });
  return setting;
}

Ref<NSTimeZone> NSTimeZone::timeZoneWithName(const String& name) {
  std::unique_ptr<icu::TimeZone> known(icu::TimeZone::createTimeZone(icuText(*name)));
  // For a name that it can't resolve, ICU returns its unknown zone instead of null.
  if (*known == icu::TimeZone::getUnknown()) return {};
  auto zone = make<NSTimeZone>();
  zone->name_ = name;
  return zone;
}
Ref<NSTimeZone> NSTimeZone::systemTimeZone() { return ::system().get(); }
void NSTimeZone::resetSystemTimeZone() { ::system().set({}); }
Ref<NSTimeZone> NSTimeZone::defaultTimeZone() {
  auto zone = chosen().get();
  return zone ? zone : systemTimeZone();
}
void NSTimeZone::setDefaultTimeZone(const Ref<NSTimeZone>& zone) { chosen().set(zone); }

int64_t NSTimeZone::secondsFromGMTForDate(const Date& date) const {
  std::unique_ptr<icu::TimeZone> zone(newIcuZone(*this));
  UErrorCode error = U_ZERO_ERROR;
  int raw = 0, summer = 0;
  // `false` says that the date is in UTC, not local wall time.
  zone->getOffset(icuDate(*date), false, raw, summer, error);
  // ICU gives milliseconds: 3,600,000 raw and 3,600,000 for summer time make 7200 seconds.
  return (raw + summer) / 1000;
}
bool NSTimeZone::isEqual(const Object& other) const {
  auto zone = as<NSTimeZone>(other);
  return zone && equal(zone->name_, name_);
}
