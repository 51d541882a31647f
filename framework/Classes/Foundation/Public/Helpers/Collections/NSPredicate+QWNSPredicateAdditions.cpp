/*
 * Builds block predicates that check the type of a value before its content, so null or an object
 * of another type is rejected.
 */
#include "framework/Classes/Foundation/Public/Helpers/Collections/NSPredicate+QWNSPredicateAdditions.h"

Ref<NSPredicate> predicateForFloatInRange(NSRange range) {
  return NSPredicate::predicateWithBlock([range](const Object& object) {
    auto number = as<NSNumber>(object);
    // The 0 is never accepted as a value, because the result also requires `number`. The ends are
    // added as doubles, so a large location and length can't wrap around. The range {1, 4} accepts
    // 1 to 5.
    double value = number ? number->floatValue() : 0;
    return number && value >= double(range.location) && value <= double(range.location) + double(range.length);
  });
}
// The limit is exclusive, so the largest integer means that there is practically no limit.
Ref<NSPredicate> predicateForValidString() { return predicateForValidStringWithMaximumLength(UINT64_MAX); }
Ref<NSPredicate> predicateForValidStringWithMaximumLength(uint64_t maximum) {
  return NSPredicate::predicateWithBlock([maximum](const Object& object) {
    auto text = as<NSString>(object);
    return text && text->length() > 0 && text->length() < maximum;
  });
}
