#include "platform/UIKit/Lists/UITableView.h"

IMPLEMENT(UITableView)

void UITableView::init(CGRect frame, UITableViewStyle style) {
  style_ = style;
  init(frame);
}
UITableViewStyle UITableView::style() const { return style_; }
