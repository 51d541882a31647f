// Reads the user info of keyboard notifications. Missing values are returned as zero.
#pragma once
#include "platform/UIKit/Views/UIView.h"

CGRect QWUIKeyboardInformationBounds(const Dictionary& userInfo);
double QWUIKeyboardInformationAnimationDuration(const Dictionary& userInfo);
UIViewAnimationCurve QWUIKeyboardInformationAnimationCurve(const Dictionary& userInfo);
