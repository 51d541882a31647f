#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+QWNSDateConversionsAdditions.h"

// The date format if a property has none of its own.
static constexpr char defaultDateFormat[] = "dd MMMM yyyy";

static Date dateFromText(Class&, const String& text) { return dateFromStringWithDateFormat(text, defaultDateFormat); }
static String textFromDate(Class&, const Date& date) { return stringFromDateWithDateFormat(date, defaultDateFormat); }

[[maybe_unused]] static const bool extended = NSDate::theClass().extend({
    operation<dateFromText>("convertFromNSString:"),
    operation<textFromDate>("convertToNSString:"),
    classOperation<dateFromStringWithDateFormat>("convertFromNSString:withFormat:"),
    classOperation<stringFromDateWithDateFormat>("convertToNSString:withFormat:"),
});
