#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWBlurModalDebugViewController.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Controls/UISegmentedControl.h"
#include "platform/UIKit/Controls/UISlider.h"

static constexpr struct {
  const char* key;
  const char* title;
  float maximum;
} sliders[] = {
    {"radius", "Radius", 30}, {"scale", "Scale", 1}, {"duration", "Duration", 2}, {"red", "Red", 1},
    {"green", "Green", 1},    {"blue", "Blue", 1},   {"alpha", "Alpha", 1},       {"saturationDelta", "Saturation", 3}};

static constexpr CGFloat edge = 12, rowHeight = 40;

template <class V>
static Ref<V> add(const Ref<UIView>& panel, const String& name, CGRect frame, UIViewAutoresizing resizing) {
  auto view = make<V>(frame);
  viewName.set(*view, name);
  view->setAutoresizingMask(resizing);
  panel->addSubview(view);
  return view;
}

Ref<UIView> blurTuningView(CGRect frame) {
  constexpr CGFloat titleWidth = 90, valueWidth = 50;
  auto panel = make<UIView>(frame);
  CGFloat width = frame.size.width, y = edge;
  for (auto& [key, title, maximum] : sliders) {
    auto label = add<UILabel>(panel, format("%@:", String(key)), CGRectMake(edge, y, titleWidth, rowHeight),
                              UIViewAutoresizingFlexibleRightMargin);
    label->setText(title);
    auto slider = add<UISlider>(panel, format("%@Slider", String(key)),
                                CGRectMake(edge + titleWidth, y, width - titleWidth - valueWidth - 3 * edge, rowHeight),
                                UIViewAutoresizingFlexibleWidth);
    slider->setMaximumValue(maximum);
    auto value = add<UILabel>(panel, format("%@Label", String(key)),
                              CGRectMake(width - valueWidth - edge, y, valueWidth, rowHeight),
                              UIViewAutoresizingFlexibleLeftMargin);
    value->setTextAlignment(NSTextAlignmentRight);
    for (auto& text : {label, value}) {
      text->setFont(UIFont::systemFontOfSize(14));
      text->setTextColor(UIColor::whiteColor());
    }
    y += rowHeight;
  }
  add<UISegmentedControl>(panel, "StyleSegmentedControl", CGRectMake(edge, y + edge, width / 2 - 2 * edge, 30),
                          UIViewAutoresizingFlexibleRightMargin);
  auto close = add<UIButton>(panel, "DimissButton", CGRectMake(width / 2 + edge, y + edge, width / 2 - 2 * edge, 30),
                             UIViewAutoresizingFlexibleLeftMargin);
  close->setTitleForState("Dismiss", UIControlStateNormal);
  return panel;
}
