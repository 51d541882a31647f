#include "platform/UIKit/Lists/UITableView.h"

#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Lists/HeldView.h"

IMPLEMENT(UITableView)

UITableView::UITableView() {
  separatorStyle_ = UITableViewCellSeparatorStyleSingleLine;
  separatorColor_ = UIColor::colorWithRedGreenBlueAlpha(0.78, 0.78, 0.8, 1);
}
void UITableView::init(CGRect frame, UITableViewStyle style) {
  style_ = style;
  init(frame);
}
UITableViewStyle UITableView::style() const { return style_; }

Ref<UIView> UITableView::tableHeaderView() const { return header_.view; }
void UITableView::setTableHeaderView(Ref<UIView> view) { hold(header_, "tableHeaderView", view); }
Ref<UIView> UITableView::tableFooterView() const { return footer_.view; }
void UITableView::setTableFooterView(Ref<UIView> view) { hold(footer_, "tableFooterView", view); }
void UITableView::hold(Edge& edge, const char* key, const Ref<UIView>& view) {
  change(key, [&] {
    edge.height = view ? view->frame().size.height : 0;
    holdView(*this, edge.view, view, int64_t(subviews()->count()));
  });
  setContentSize({bounds().size.width, header_.height + footer_.height});
  setNeedsLayout();
}

Ref<UIView> UITableView::backgroundView() const { return backgroundView_; }
void UITableView::setBackgroundView(Ref<UIView> view) {
  change("backgroundView", [&] { holdView(*this, backgroundView_, view, 0); });
}

void UITableView::layoutSubviews() {
  UIScrollView::layoutSubviews();
  CGFloat width = bounds().size.width, y = 0;
  for (auto edge : {&header_, &footer_}) {
    if (edge->view) edge->view->setFrame({{0, y}, {width, edge->view->frame().size.height}});
    y += edge->height;
  }
  setContentSize({width, y});
  if (backgroundView_) backgroundView_->setFrame(bounds());
}
