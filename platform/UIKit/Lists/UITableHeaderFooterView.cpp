#include "platform/UIKit/Lists/UITableHeaderFooterView.h"

IMPLEMENT(UITableHeaderFooterView)
