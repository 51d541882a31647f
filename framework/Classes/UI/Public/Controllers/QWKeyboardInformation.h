// What a notice of the keyboard tells in its user info. Zero where it says nothing.
#pragma once
#include "platform/UIKit/Views/UIView.h"

CGRect QWUIKeyboardInformationBounds(const Dictionary& userInfo);
double QWUIKeyboardInformationAnimationDuration(const Dictionary& userInfo);
UIViewAnimationCurve QWUIKeyboardInformationAnimationCurve(const Dictionary& userInfo);
