/*
 * Supplies the runtime's implementation part for the class declared in the header.
 */
#include "platform/UIKit/Bars/UIBarItem.h"

IMPLEMENT(UIBarItem)
