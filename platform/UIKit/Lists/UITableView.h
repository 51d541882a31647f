// A list of rows.
#pragma once
#include "platform/UIKit/Views/UIScrollView.h"

enum UITableViewStyle : int64_t { UITableViewStylePlain, UITableViewStyleGrouped };
enum UITableViewCellSeparatorStyle : int64_t {
  UITableViewCellSeparatorStyleNone,
  UITableViewCellSeparatorStyleSingleLine,
  UITableViewCellSeparatorStyleSingleLineEtched
};

class UITableView : public UIScrollView {
  OBJECT(UITableView, UIScrollView)
  UITableView() { separatorStyle_ = UITableViewCellSeparatorStyleSingleLine; }
  void init(CGRect frame, UITableViewStyle style);

  READONLY(UITableViewStyle, style)
  PROPERTY(UITableViewCellSeparatorStyle, separatorStyle, setSeparatorStyle)

 private:
  UITableViewStyle style_ = UITableViewStylePlain;
};
