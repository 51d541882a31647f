// Reads and writes single values of a view's frame. Writing an unchanged value does nothing.
#pragma once
#include "platform/UIKit/Views/UIView.h"

CGFloat x(const UIView& view);
CGFloat y(const UIView& view);
CGFloat width(const UIView& view);  // from the bounds, so rotating the view doesn't change it
CGFloat height(const UIView& view);
void setX(UIView& view, CGFloat x);
void setY(UIView& view, CGFloat y);
void setWidth(UIView& view, CGFloat width);
void setHeight(UIView& view, CGFloat height);

bool hasSuperviewWithClass(const UIView& view, const Class& c);  // also true if the view itself has that class
