#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+Factory.h"

Ref<UIView> view(Class& type) { return as<UIView>(type.create()); }

Ref<UIView> viewWithFrame(Class& type, CGRect frame) {
  auto view = as<UIView>(type.allocate());
  if (view) view->init(frame);
  return view;
}

[[maybe_unused]] static const bool extended =
    UIView::theClass().extend({operation<view>("view"), operation<viewWithFrame>("viewWithFrame:")});
