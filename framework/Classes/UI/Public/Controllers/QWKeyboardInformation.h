// Functions that read the user info of a keyboard notification. Missing values are returned as zero.
#pragma once
#include "platform/UIKit/Views/UIView.h"

CGRect QWUIKeyboardInformationBounds(const Dictionary& userInfo);
double QWUIKeyboardInformationAnimationDuration(const Dictionary& userInfo);
UIViewAnimationCurve QWUIKeyboardInformationAnimationCurve(const Dictionary& userInfo);
