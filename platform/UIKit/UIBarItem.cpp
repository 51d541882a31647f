#include "platform/UIKit/UIBarItem.h"

IMPLEMENT(UIBarItem)
