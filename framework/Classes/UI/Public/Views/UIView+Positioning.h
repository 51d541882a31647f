// Single parts of a view's place. Each write changes the frame alone, and only where it differs.
#pragma once
#include "platform/UIKit/Views/UIView.h"

CGFloat x(const UIView& view);
CGFloat y(const UIView& view);
CGFloat width(const UIView& view);  // of the bounds: those of a turned view are its own
CGFloat height(const UIView& view);
void setX(UIView& view, CGFloat x);
void setY(UIView& view, CGFloat y);
void setWidth(UIView& view, CGFloat width);
void setHeight(UIView& view, CGFloat height);

bool hasSuperviewWithClass(const UIView& view, const Class& c);  // true for its own class too
