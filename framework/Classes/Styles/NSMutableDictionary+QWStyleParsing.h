// Reads what stands in a style as the types that it stands for.
//
// A value is converted once: the style holds the result from then on. A missing one, null, or one that can't be
// converted reads as nothing or zero.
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
// Several labels with "|" between them, whatever the descriptor says.
int64_t bitMaskValueForKeyWithEnumDescriptor(const MutableDictionary& style, Key key,
                                             const Ref<QWEnumDescriptor>& labels);

CGSize cgSizeForKey(const MutableDictionary& style, Key key);
CGRect cgRectForKey(const MutableDictionary& style, Key key);
UIEdgeInsets edgeInsetsForKey(const MutableDictionary& style, Key key);
CGFloat cgFloatForKey(const MutableDictionary& style, Key key);  // in single precision
int64_t integerForKey(const MutableDictionary& style, Key key);
bool boolForKey(const MutableDictionary& style, Key key);
String stringForKey(const MutableDictionary& style, Key key);  // localized

// Sets a property to what the style says, and answers that. Texts are localized. What can't be read is an exception.
Object setObjectForKeyInProperty(const MutableDictionary& style, const Object& key, const Ref<QWProperty>& property);

// Names an entry that means nothing, once for its style.
void logIgnoredEntry(const MutableDictionary& style, Key key, const NSException& problem);

// Values of exactly these classes are kept in the style in place of what they were made from.
const Ref<NSSet>& resourceTypes();
