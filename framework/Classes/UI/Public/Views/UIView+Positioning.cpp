#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"

static void changeFrame(UIView& view, CGFloat& (*part)(CGRect&), CGFloat value) {
  auto frame = view.frame();
  if (std::exchange(part(frame), value) != value) view.setFrame(frame);
}

CGFloat x(const UIView& view) { return view.frame().origin.x; }
CGFloat y(const UIView& view) { return view.frame().origin.y; }
CGFloat width(const UIView& view) { return view.bounds().size.width; }
CGFloat height(const UIView& view) { return view.bounds().size.height; }
void setX(UIView& view, CGFloat x) {
  changeFrame(
      view, [](CGRect& r) -> CGFloat& { return r.origin.x; }, x);
}
void setY(UIView& view, CGFloat y) {
  changeFrame(
      view, [](CGRect& r) -> CGFloat& { return r.origin.y; }, y);
}
void setWidth(UIView& view, CGFloat width) {
  changeFrame(
      view, [](CGRect& r) -> CGFloat& { return r.size.width; }, width);
}
void setHeight(UIView& view, CGFloat height) {
  changeFrame(
      view, [](CGRect& r) -> CGFloat& { return r.size.height; }, height);
}

bool hasSuperviewWithClass(const UIView& view, const Class& c) {
  if (view.isa().isKindOf(c)) return true;
  auto superview = view.superview();
  return superview && hasSuperviewWithClass(*superview, c);
}

[[maybe_unused]] static const bool extended =
    UIView::theClass().extend({operation<x>("x"), operation<y>("y"), operation<width>("width"),
                               operation<height>("height"), operation<setX>("setX:"), operation<setY>("setY:"),
                               operation<setWidth>("setWidth:"), operation<setHeight>("setHeight:")});
