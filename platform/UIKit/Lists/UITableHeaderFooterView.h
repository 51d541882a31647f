// Stands above or below a section of a table.
#pragma once
#include "platform/UIKit/Lists/UITableView.h"

class UITableHeaderFooterView : public UIView {
  OBJECT(UITableHeaderFooterView, UIView)
  PROPERTY(Weak<UITableView>, tableView, setTableView)  // the one that it stands in
};
