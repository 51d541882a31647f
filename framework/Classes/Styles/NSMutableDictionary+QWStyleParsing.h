// Reads the entries of a style as colors, images, numbers and other types.
//
// A value is converted only once, because the result replaces it in the style. Missing and null entries, and those that
// can't be converted, return null or zero.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "platform/Graphics/CGGeometry.h"

class QWEnumDescriptor;
class UIColor;
class UIImage;

Ref<UIColor> colorForKey(const MutableDictionary& style, Key key);
Ref<UIImage> imageForKey(const MutableDictionary& style, Key key);
Array colorArrayForKey(const MutableDictionary& style, Key key);
Array cgFloatArrayForKey(const MutableDictionary& style, Key key);

int64_t enumValueForKeyWithEnumDescriptor(const MutableDictionary& style, Key key, const Ref<QWEnumDescriptor>& labels);
// Accepts several labels, such as "QWViewBorderStyleTop|QWViewBorderStyleLeft", even if `labels` is no bit mask.
int64_t bitMaskValueForKeyWithEnumDescriptor(const MutableDictionary& style, Key key,
                                             const Ref<QWEnumDescriptor>& labels);

CGSize cgSizeForKey(const MutableDictionary& style, Key key);
CGRect cgRectForKey(const MutableDictionary& style, Key key);
UIEdgeInsets edgeInsetsForKey(const MutableDictionary& style, Key key);
CGFloat cgFloatForKey(const MutableDictionary& style, Key key);  // in single precision
int64_t integerForKey(const MutableDictionary& style, Key key);
bool boolForKey(const MutableDictionary& style, Key key);
String stringForKey(const MutableDictionary& style, Key key);  // localized

// Converts an entry, sets the property to the result and returns it. If it is a string, the property gets its localized
// form. Throws an exception if the value can't be converted.
Object setObjectForKeyInProperty(const MutableDictionary& style, const Object& key, const Ref<QWProperty>& property);

// Logs that an entry is ignored because it can't be read. Each entry of a style is logged only once.
void logIgnoredEntry(const MutableDictionary& style, Key key, const NSException& problem);

// The classes whose values replace the original entry in the style after conversion. Subclasses don't count.
const Ref<NSSet>& resourceTypes();
