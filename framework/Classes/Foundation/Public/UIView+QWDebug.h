// Describes a view and all views inside it, with one line for each.
#pragma once
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Views/UIView.h"

String viewHierarchy(const Ref<UIView>& view);
void printViewHierarchy(const Ref<UIView>& view);  // to standard output

void appendViewHierarchyForViewIndentStringInString(const Ref<UIView>& view, const String& indent,
                                                    const Ref<NSMutableString>& text);
