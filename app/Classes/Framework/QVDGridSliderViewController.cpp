#include <cmath>

#include "app/Classes/Framework/QVDGridPageViewController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "platform/Graphics/UIFont.h"
#include "platform/UIKit/Views/InterfaceFile.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

IMPLEMENT(QVDGridSliderViewController)

void setMaximumPosition(UISlider& slider, float pages) {
  slider.setHidden(pages <= 1);
  if (pages <= 1) return;
  auto previous = slider.value(), largest = slider.maximumValue();
  slider.setMaximumValue(pages - 1);
  if (largest != 0) slider.setValue(slider.value() * (pages - 1) / largest);
  slider.setValueAnimated(previous, true);
}

namespace {
enum Tag { SliderTag = 1, SpinnerTag, MinTag, MaxTag, DotsTag };  // of the views in the interface file
}  // namespace
// The controls are in a row view of their own, because a grid sets the width of its title view and of the title view's
// direct subviews.
[[maybe_unused]] static const bool file = registerInterfaceFile("QVDSliderView", [](const Object&) {
  constexpr CGFloat width = 260, height = 36, side = 40;
  auto root = make<UIView>(CGRectMake(0, 0, width, height)), row = make<UIView>(root->bounds());
  row->setAutoresizingMask(UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
  root->addSubview(row);
  auto add = [&](const Ref<UIView>& view, Tag tag) {
    view->setTag(tag);
    row->addSubview(view);
  };
  auto slider = make<UISlider>(CGRectMake(side, 0, width - 2 * side, height));
  slider->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
  add(slider, SliderTag);
  auto spinner = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleWhite);
  spinner->setCenter({width - side / 2, height / 2});
  spinner->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin);
  add(spinner, SpinnerTag);
  for (auto tag : {MinTag, MaxTag}) {
    auto label = make<UILabel>(CGRectMake(tag == MinTag ? 0 : width - side, 0, side, height));
    label->setTextAlignment(NSTextAlignmentCenter);
    label->setTextColor(UIColor::whiteColor());
    label->setFont(UIFont::boldSystemFontOfSize(13));
    if (tag == MaxTag) label->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin);
    add(label, tag);
  }
  auto dots = make<UIPageControl>(row->bounds());
  dots->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
  add(dots, DotsTag);
  return arrayOf(root);
});

void QVDGridSliderViewController::init(const Ref<QVDGridTableViewController>& grid) {
  super::init();
  setGridController(grid);
  if (!grid) return;
  loadControls(grid);
  minLabel()->setText("1");
  updateDataSource(grid->dataSource());
}
void QVDGridSliderViewController::loadControls(const Ref<QVDGridTableViewController>& grid) {
  setView(as<UIView>(loadInterfaceFile("QVDSliderView", this)->firstObject()));
  auto tagged = [this](Tag tag) { return view()->viewWithTag(tag); };
  setPageSlider(as<UISlider>(tagged(SliderTag)));
  setActivityIndicator(as<UIActivityIndicatorView>(tagged(SpinnerTag)));
  setMinLabel(as<UILabel>(tagged(MinTag)));
  setMaxLabel(as<UILabel>(tagged(MaxTag)));
  setPageControl(as<UIPageControl>(tagged(DotsTag)));

  auto slider = pageSlider();
  slider->setMinimumValue(0);
  setMaximumPosition(*slider, float(grid->pageCount()));
  slider->setContinuous(false);
  slider->addTargetActionForControlEvents(this, "pageSliderValueChanged:", UIControlEventValueChanged);
  pageControl()->setNumberOfPages(grid->pageCount());
  slider->setValueAnimated(float(grid->currentPage()), true);
  slider->setBackgroundColor(UIColor::clearColor());
  auto track = UIImage::imageNamed("scrobber-bg.png")->stretchableImageWithLeftCapWidthTopCapHeight(10, 0);
  auto thumb = UIImage::imageNamed("scrobber-button.png");
  for (auto state : {UIControlStateNormal, UIControlStateSelected, UIControlStateHighlighted}) {
    slider->setMinimumTrackImageForState(track, state);
    slider->setMaximumTrackImageForState(track, state);
    slider->setThumbImageForState(thumb, state);
  }
}

// ---- updating the controls

void QVDGridSliderViewController::updateDataSource(const Ref<QWFeedSource>& source) {
  updateDisplay(false);
  updateBindings(source);
}
void QVDGridSliderViewController::updateBindings(const Ref<QWFeedSource>& source) {
  QWBindingsContext context(this);
  if (source)
    for (auto key : {"isFetching", "currentIndex"}) bindWithBlock(source, key, [this](auto&) { updateDisplay(true); });
  bindEventWithBlock(pageControl(), UIControlEventValueChanged, [this] {
    if (auto shown = gridController()) shown->scrollToPageAnimated(pageControl()->currentPage(), true);
  });
}
void QVDGridSliderViewController::updateDisplay(bool animated) {
  auto grid = gridController();
  bool isFetching = grid && grid->dataSource() && grid->dataSource()->isFetching();
  maxLabel()->setText(String(std::to_string(itemCount())));
  isFetching ? activityIndicator()->startAnimating() : activityIndicator()->stopAnimating();
  auto show = [&] {
    bool slides = displayMode() == PageDisplay::Numbers;
    pageSlider()->setAlpha(slides);
    minLabel()->setAlpha(slides);
    maxLabel()->setAlpha(slides && !isFetching);
    activityIndicator()->setAlpha(slides && isFetching);
    pageControl()->setAlpha(displayMode() == PageDisplay::Dots);
  };
  constexpr double duration = 0.2;
  animated ? UIView::animateWithDurationAnimations(duration, show) : show();
}

// ---- synchronizing the page with the grid

void QVDGridSliderViewController::pageCountChanged(const Ref<NSNumber>& count) {
  setMaximumPosition(*pageSlider(), float(count->longLongValue()));
  auto page = pageControl()->currentPage();
  pageControl()->setNumberOfPages(count->longLongValue());
  setPosition(*pageControl(), page);
  updateDisplay(true);
}
void QVDGridSliderViewController::pageChanged(const Ref<NSNumber>& page) {
  pageSlider()->setValueAnimated(float(page->longLongValue()), true);
  setPosition(*pageControl(), page->longLongValue());
}
void QVDGridSliderViewController::pageSliderValueChanged(const Ref<UISlider>& slider) {
  auto page = std::round(slider->value());
  slider->setValueAnimated(page, true);
  if (auto grid = gridController()) grid->scrollToPageAnimated(int64_t(page), true);
}
