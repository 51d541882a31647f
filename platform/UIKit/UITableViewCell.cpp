#include "platform/UIKit/UITableViewCell.h"

IMPLEMENT(UITableViewCell)
