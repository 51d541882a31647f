#include "framework/Classes/UI/Public/Controllers/Containers/QWSegmentedViewController.h"

#include <algorithm>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QWSegmentedViewController)

void QWSegmentedViewController::postInit() {
  super::postInit();
  setInternalBindingContext(format("<%p>_internal", this));
}
void QWSegmentedViewController::dealloc() {
  removeAllBindingsForContext(internalBindingContext());
  super::dealloc();
}

// ---- the segmented control

void QWSegmentedViewController::setViewControllers(Array viewControllers) {
  super::setViewControllers(viewControllers);
  updateSegmentUsingViewControllers(this->viewControllers());
}
void QWSegmentedViewController::updateSegmentUsingViewControllers(const Array& viewControllers) {
  if (!isViewDisplayed()) return;
  removeControl();
  createControl(viewControllers ? viewControllers : make<NSArray>());
  updateSegmentPositionUsingPosition(segmentPosition());
  if (segmentedControl()->segments()->count()) segmentedControl()->setSelectedSegmentIndex(int64_t(selectedIndex()));
  applyStyle(Ref<UIViewController>(this));
  updateSegmentPositionUsingPosition(segmentPosition());  // the style may have changed the control's size
}
void QWSegmentedViewController::createControl(const Array& viewControllers) {
  QWBindingsContext context(internalBindingContext());
  std::vector<Object> titles;
  for (auto& object : viewControllers) {
    auto child = as<UIViewController>(object);
    bindWithBlock(child, "title", [self = Weak<QWSegmentedViewController>(this), i = titles.size()](auto& title) {
      if (auto container = self.get())
        container->segmentedControl()->setTitleForSegmentAtIndex(as<NSString>(title), int64_t(i));
    });
    titles.push_back(child->title() ? child->title() : QWLocalizedStringWithString("No Title"));
  }
  auto control = make<QWSegmentedControl>(make<NSArray>(std::move(titles)));
  auto navigation = navigationController();
  bool isInBar = segmentPosition() >= QWSegmentedViewControllerPositionNavigationBar;
  auto color = isInBar ? titleColorOn(navigation ? navigation->navigationBar() : nullptr) : UIColor::blackColor();
  for (auto& segment : control->segments()) as<UIButton>(segment)->setTitleColorForState(color, UIControlStateNormal);
  control->addTargetActionForControlEvents(this, "changeList:", UIControlEventValueChanged);
  setSegmentedControl(control);
}
void QWSegmentedViewController::changeList(const Object&) {
  auto index = segmentedControl()->selectedSegmentIndex();
  bool hasAppeared = state() == QWViewControllerStateDidAppear;
  if (index >= 0)
    presentViewControllerAtIndexWithTransition(uint64_t(index),
                                               hasAppeared ? int64_t(UIViewAnimationOptionTransitionFlipFromLeft) : 0);
}

// ---- position of the control

QWSegmentedViewControllerPosition QWSegmentedViewController::segmentPosition() const { return segmentPosition_; }
void QWSegmentedViewController::setSegmentPosition(QWSegmentedViewControllerPosition position) {
  if (position == segmentPosition_) return;
  change("segmentPosition", [&] { segmentPosition_ = position; });
  if (!isViewDisplayed()) return;
  updateSegmentPositionUsingPosition(position);
  updateBars();  // the child's title view or toolbar items replace the control
}
bool QWSegmentedViewController::presentsTitleViewOfChild() const {
  return segmentPosition() != QWSegmentedViewControllerPositionNavigationBar;
}
bool QWSegmentedViewController::presentsSelectedViewControllerItemsInToolbar() const {
  return super::presentsSelectedViewControllerItemsInToolbar() &&
         segmentPosition() != QWSegmentedViewControllerPositionToolbar;
}

void QWSegmentedViewController::updateSegmentPositionUsingPosition(QWSegmentedViewControllerPosition position) {
  if (shownControl_ != segmentedControl() || shownPosition_ != position) {
    removeControl();
    addControlAt(position);
  }
  layOutControl();
}
void QWSegmentedViewController::removeControl() {
  auto control = std::exchange(shownControl_, nullptr);
  if (!control) return;
  if (shownPosition_ == QWSegmentedViewControllerPositionNavigationBar) {
    if (shownNavigationItem()->titleView() == control) shownNavigationItem()->setTitleView(nullptr);
  } else if (shownPosition_ == QWSegmentedViewControllerPositionToolbar) {
    if (auto navigation = navigationController()) navigation->setToolbarHiddenAnimated(true, true);
  } else {
    if (containerView()) containerView()->setFrame(view()->bounds());
    control->removeFromSuperview();
  }
}
void QWSegmentedViewController::addControlAt(QWSegmentedViewControllerPosition position) {
  auto control = segmentedControl();
  if (!control) return;
  shownControl_ = control;
  shownPosition_ = position;
  bool isInBar = position >= QWSegmentedViewControllerPositionNavigationBar;
  control->setAutoResizeToFitContent(isInBar);
  if (!isInBar) return view()->addSubview(control);
  if (position == QWSegmentedViewControllerPositionNavigationBar) return shownNavigationItem()->setTitleView(control);
  auto space = [] { return make<UIBarButtonItem>(UIBarButtonSystemItemFlexibleSpace, nullptr, Selector()); };
  showToolbarItems(arrayOf(space(), make<UIBarButtonItem>(Ref<UIView>(control)), space()), this);
  if (auto navigation = navigationController()) navigation->setToolbarHiddenAnimated(false, true);
}
void QWSegmentedViewController::layOutControl() {
  if (!shownControl_ || !containerView() || shownPosition_ >= QWSegmentedViewControllerPositionNavigationBar) return;
  bool isTop = shownPosition_ == QWSegmentedViewControllerPositionTop;
  auto size = view()->bounds().size;
  CGFloat height = std::max(shownControl_->frame().size.height, shownControl_->sizeThatFits({}).height);
  containerView()->setFrame(CGRectMake(0, isTop ? height : 0, size.width, size.height - height));
  shownControl_->setFrame(CGRectMake(0, isTop ? 0 : size.height - height, size.width, height));
  shownControl_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | (isTop ? UIViewAutoresizingFlexibleBottomMargin
                                                                              : UIViewAutoresizingFlexibleTopMargin));
}

// ---- view events

void QWSegmentedViewController::viewWillAppear(bool animated) {
  bool hasCancelledSwipe = state() == QWViewControllerStateWillDisappear;  // then the selection stays
  replaceViewControllers(viewControllers(), hasCancelledSwipe ? selectedIndex() : 0);
  super::viewWillAppear(animated);
  updateSegmentUsingViewControllers(viewControllers());
}
void QWSegmentedViewController::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  auto navigation = navigationController();
  if (navigation && shownControl_ && shownPosition_ == QWSegmentedViewControllerPositionToolbar)
    navigation->setToolbarHiddenAnimated(true, animated);
}
void QWSegmentedViewController::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  layOutControl();
}
void QWSegmentedViewController::viewDidUnload() {
  shownControl_ = nullptr;
  setSegmentedControl(nullptr);
  super::viewDidUnload();
}

// Creates new segments, because titles in another language have other widths.
static void recreateSegments(QWSegmentedViewController& container) {
  resourceManagerReloadUI.callSuper<QWSegmentedViewController>(container);
  container.updateSegmentUsingViewControllers(container.viewControllers());
}
[[maybe_unused]] static const bool extended =
    QWSegmentedViewController::theClass().extend({operation<recreateSegments>("resourceManagerReloadUI")});

[[maybe_unused]] static const bool described = describe<QWSegmentedViewController>(
    {{"segmentPosition",
      LABELS(QWSegmentedViewControllerPosition, QWSegmentedViewControllerPositionTop,
             QWSegmentedViewControllerPositionBottom, QWSegmentedViewControllerPositionNavigationBar)}});
