#include "platform/Foundation/Time/NSDateFormatter.h"

#include <unicode/smpdtfmt.h>

#include <tuple>

#include "platform/Foundation/Text/ICU.h"

IMPLEMENT(NSDateFormatter)

struct NSDateFormatter::CachedFormat {
  using From = std::tuple<String, uint64_t, uint64_t, Ref<NSLocale>, Ref<NSTimeZone>>;
  From from;
  std::unique_ptr<icu::DateFormat> format;
};

void NSDateFormatter::init() {
  formatterBehavior_ = NSDateFormatterBehavior10_4;
  locale_ = NSLocale::currentLocale();
  timeZone_ = NSTimeZone::defaultTimeZone();
}

static icu::DateFormat::EStyle icuStyle(NSDateFormatterStyle style) {
  return style ? icu::DateFormat::EStyle(icu::DateFormat::kShort + 1 - style) : icu::DateFormat::kNone;
}

NSDateFormatter::CachedFormat& NSDateFormatter::currentFormat() {
  CachedFormat::From from{dateFormat_, dateStyle_, timeStyle_, locale_, timeZone_};
  if (cachedFormat_ && cachedFormat_->from == from) return *cachedFormat_;
  auto locale = icuLocale(*locale_);
  std::unique_ptr<icu::DateFormat> format;
  if (dateFormat_ || !(dateStyle_ || timeStyle_)) {
    UErrorCode error = U_ZERO_ERROR;
    auto pattern = dateFormat_ ? icuText(*dateFormat_) : icu::UnicodeString();
    format = std::make_unique<icu::SimpleDateFormat>(pattern, locale, error);
  } else {
    format.reset(icu::DateFormat::createDateTimeInstance(icuStyle(dateStyle_), icuStyle(timeStyle_), locale));
  }
  // A time that occurs twice when summer time ends stands for the first one. A time that is skipped when summer time
  // begins stands for the first one after the gap.
  auto calendar = format->getCalendar()->clone();
  calendar->setRepeatedWallTimeOption(UCAL_WALLTIME_FIRST);
  calendar->setSkippedWallTimeOption(UCAL_WALLTIME_NEXT_VALID);
  format->adoptCalendar(calendar);
  format->adoptTimeZone(newIcuZone(*timeZone_));
  format->setLenient(false);
  cachedFormat_ = std::make_shared<CachedFormat>(CachedFormat{std::move(from), std::move(format)});
  return *cachedFormat_;
}

String NSDateFormatter::stringFromDate(const Date& date) {
  if (!date) return {};
  icu::UnicodeString text;
  return stringFromICU(currentFormat().format->format(icuDate(*date), text));
}

static Date parseDate(const icu::DateFormat& format, const icu::UnicodeString& text) {
  icu::ParsePosition end;
  auto date = format.parse(text, end);
  return end.getIndex() == text.length() && text.length() ? dateFromICU(date) : Date();
}
Date NSDateFormatter::dateFromString(const String& string) {
  if (!string || string->length() > maxParsedLength) return {};
  auto text = icuText(*string);
  auto& format = *currentFormat().format;
  if (auto date = parseDate(format, text)) return date;

  // Strict parsing refuses times that are skipped when summer time begins, such as midnight in some countries. Lenient
  // parsing accepts them, but invalid dates, too. So it is only used if the string is valid in GMT, where no time is
  // skipped.
  std::unique_ptr<icu::DateFormat> inGMT(static_cast<icu::DateFormat*>(format.clone()));
  inGMT->setTimeZone(*icu::TimeZone::getGMT());
  if (!parseDate(*inGMT, text)) return {};
  std::unique_ptr<icu::DateFormat> later(static_cast<icu::DateFormat*>(format.clone()));
  later->setLenient(true);
  return parseDate(*later, text);
}
