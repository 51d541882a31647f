// Views of a class that is only known when the program runs.
#pragma once
#include "platform/UIKit/Views/UIView.h"

Ref<UIView> view(Class& type);
Ref<UIView> viewWithFrame(Class& type, CGRect frame);
