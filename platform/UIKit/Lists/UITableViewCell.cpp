#include "platform/UIKit/Lists/UITableViewCell.h"

IMPLEMENT(UITableViewCell)
