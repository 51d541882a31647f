#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+QWNSDateConversionsAdditions.h"

// The form of dates that no property gives another one.
static constexpr char plainFormat[] = "dd MMMM yyyy";

static Date dateFromText(Class&, const String& text) { return dateFromStringWithDateFormat(text, plainFormat); }
static String textFromDate(Class&, const Date& date) { return stringFromDateWithDateFormat(date, plainFormat); }

[[maybe_unused]] static const bool extended = NSDate::theClass().extend({
    operation<dateFromText>("convertFromNSString:"),
    operation<textFromDate>("convertToNSString:"),
    classOperation<dateFromStringWithDateFormat>("convertFromNSString:withFormat:"),
    classOperation<stringFromDateWithDateFormat>("convertToNSString:withFormat:"),
});
