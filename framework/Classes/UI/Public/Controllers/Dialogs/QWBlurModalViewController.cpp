#include "framework/Classes/UI/Public/Controllers/Dialogs/QWBlurModalViewController.h"

#include "framework/Classes/Animation/Public/QWAnimationInterpolator.h"
#include "framework/Classes/Animation/Public/QWAnimationManager.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+ImageEffects.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Controllers/Snapshots/Snapshot.h"
#include "framework/Classes/UI/Public/Controllers/UIViewController+QWHierarchy.h"
#include "framework/Classes/UI/Public/Views/UIView+Bounce.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Graphics/UIColor.h"
#include "platform/UIKit/Views/UIImageView.h"

IMPLEMENT(QWBlurModalViewController)

void QWBlurModalViewController::init(const Ref<UIViewController>& content) {
  super::init();
  setContentViewController(content);
  setContainerViewController(*content, this);
  setAnimationDuration(0.3);
  setBlurRadius(2);
  setSaturationDelta(1);
  setBlurTintColor(UIColor::colorWithRedGreenBlueAlpha(0, 0, 0, 0.5));
  setBackgroundScale(0.9);
  setStatusBarAnimation(UIStatusBarAnimationFade);
}

// ---- the blur effect

void QWBlurModalViewController::renderBlurWithRatio(double ratio) {
  effectStrength_ = ratio;
  auto tint = blurTintColor();
  if (tint) tint = tint->colorWithAlphaComponent(ratio * CGColorGetAlpha(tint->CGColor()));
  if (blurView())
    blurView()->setImage(applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(
        renderScreenImage(), ratio * blurRadius(), tint, saturationDelta(), nullptr));
}
void QWBlurModalViewController::redrawEffect() {
  if (isPresented()) renderBlurWithRatio(1);
}

double QWBlurModalViewController::blurRadius() const { return blurRadius_; }
void QWBlurModalViewController::setBlurRadius(double radius) {
  change("blurRadius", [&] { blurRadius_ = radius; });
  redrawEffect();
}
Ref<UIColor> QWBlurModalViewController::blurTintColor() const { return blurTintColor_; }
void QWBlurModalViewController::setBlurTintColor(Ref<UIColor> color) {
  change("blurTintColor", [&] { blurTintColor_ = color; });
  redrawEffect();
}
double QWBlurModalViewController::saturationDelta() const { return saturationDelta_; }
void QWBlurModalViewController::setSaturationDelta(double delta) {
  change("saturationDelta", [&] { saturationDelta_ = delta; });
  redrawEffect();
}
double QWBlurModalViewController::backgroundScale() const { return backgroundScale_; }
void QWBlurModalViewController::setBackgroundScale(double scale) {
  change("backgroundScale", [&] { backgroundScale_ = scale; });
  if (isPresented()) blurView()->setTransform(CGAffineTransformMakeScale(scale, scale));
}

// ---- presentation

void QWBlurModalViewController::presentFromViewControllerAnimatedCompletion(const Ref<UIViewController>& controller,
                                                                            bool animated, Completion completion) {
  if (selfRetain()) return assertionFailure("this controller is already presented");
  setSelfRetain(this);
  auto presenter = controller;
  auto completionBlock = std::function(completion);
  change_.runWhenIdle([=, this] { startPresentation(presenter, animated, completionBlock); });
}
void QWBlurModalViewController::startPresentation(const Ref<UIViewController>& controller, bool animated,
                                                  Completion completion) {
  setIsPresented(false);
  setPresentedInView(topMostRootPresentedViewController(controller)->view());
  takeBackgroundSnapshot();

  auto bounds = presentedInView()->bounds();
  auto start = CGRectOffset(bounds, 0, bounds.size.height);
  auto content = contentViewController();
  content->view()->setFrame(start);
  content->beginAppearanceTransitionAnimated(true, animated);
  view()->addSubview(content->view());
  view()->setFrame(bounds);
  presentedInView()->addSubview(view());
  UIApplication::sharedApplication()->setStatusBarHiddenWithAnimation(true, statusBarAnimation());

  contentAnimation_ = animateWithBounce(
      content->view(),
      {.from = start,
       .to = bounds,
       .duration = 3 * animationDuration(),
       .numberOfBounce = 4,
       .numberOfSteps = 200,
       .damping = 3},
      nullptr, [=, self = Ref<QWBlurModalViewController>(this), completionBlock = std::function(completion)](bool) {
        self->finishPresentation(completionBlock);
      });
  UIView::animateWithDurationAnimations(animationDuration(), [&] {
    blurView()->setTransform(CGAffineTransformMakeScale(backgroundScale(), backgroundScale()));
  });
  setAnimationManager(make<QWAnimationManager>());
  animationManager()->registerInScreen(UIScreen::mainScreen());
  effectStrength_ = 0;
  animateBlurTo(1, nullptr);
}
// Ends editing first, otherwise the keyboard would still write into a field that is now hidden.
void QWBlurModalViewController::takeBackgroundSnapshot() {
  presentedInView()->endEditing(true);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWSheetResignNotification, this);
  setRenderScreenImage(snapshot(*UIScreen::mainScreen()));
  if (blurView()) blurView()->removeFromSuperview();
  setBlurView(make<UIImageView>(presentedInView()->bounds()));
  view()->insertSubviewAtIndex(blurView(), 0);
  view()->setBackgroundColor(UIColor::blackColor());
}
// After a rotation, takes a new snapshot of the screen behind, because its layout has changed.
void QWBlurModalViewController::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  auto bounds = view()->bounds();
  if (!selfRetain() || !blurView() || blurView()->bounds().size == bounds.size) return;
  blurView()->setBounds({{}, bounds.size});
  blurView()->setCenter({CGRectGetMidX(bounds), CGRectGetMidY(bounds)});
  NSRunLoop::mainRunLoop()->performBlock(
      [self = Ref<QWBlurModalViewController>(this)] { self->updateBackgroundSnapshot(); });
}
void QWBlurModalViewController::updateBackgroundSnapshot() {
  if (!selfRetain()) return;
  auto& layer = *view()->layer();
  layer.setHidden(true);
  setRenderScreenImage(snapshot(*presentedInView()));
  layer.setHidden(false);
  renderBlurWithRatio(effectStrength_);
}
void QWBlurModalViewController::finishPresentation(Completion completion) {
  contentAnimation_ = nullptr;
  if (isDismissing_) return;
  contentViewController()->view()->setFrame(view()->bounds());  // the device may have been rotated during the animation
  contentViewController()->view()->setAutoresizingMask(UIViewAutoresizingFlexibleWidth |
                                                       UIViewAutoresizingFlexibleHeight);
  contentViewController()->endAppearanceTransition();
  setIsPresented(true);
  if (completion) completion();
}

// ---- dismissal

void QWBlurModalViewController::dismissViewControllerAnimatedCompletion(bool animated, Completion completion) {
  if (!selfRetain()) return;
  if (completion) dismissalCompletions_.push_back(completion);
  if (!std::exchange(isDismissing_, true)) change_.runWhenIdle([=, this] { startDismissal(animated); });
}
void QWBlurModalViewController::startDismissal(bool animated) {
  Ref<QWBlurModalViewController> self = this;
  if (auto bounce = std::exchange(contentAnimation_, nullptr)) bounce->stop();
  auto content = contentViewController();
  content->beginAppearanceTransitionAnimated(false, animated);
  UIApplication::sharedApplication()->setStatusBarHiddenWithAnimation(false, statusBarAnimation());
  auto bounds = presentedInView()->bounds();
  UIView::animateWithDurationAnimationsCompletion(
      animationDuration(),
      [&] {
        blurView()->setTransform(CGAffineTransform());
        content->view()->setFrame(CGRectOffset(bounds, 0, bounds.size.height));
      },
      [self, content](bool) {
        content->endAppearanceTransition();
        self->view()->removeFromSuperview();
        self->setSelfRetain(nullptr);
        setContainerViewController(*self, nullptr);
        setContainerViewController(*content, nullptr);
        self->setIsPresented(false);
        self->isDismissing_ = false;
        for (auto& completion : std::exchange(self->dismissalCompletions_, {})) completion();
      });
  animateBlurTo(0, [this] {
    animationManager()->stopAllAnimations();
    animationManager()->unregisterFromScreen();
    setAnimationManager(nullptr);
    clearBindingsContext(this);
  });
}

// Animates the strength of the effect from its current value to `to`. The animation retains the screen until it has
// ended.
void QWBlurModalViewController::animateBlurTo(double to, const std::function<void()>& completion) {
  animationManager()->stopAllAnimations();
  if (animationDuration() <= 0) {  // an animation without a duration never ends
    renderBlurWithRatio(to);
    if (completion) completion();
    return;
  }
  auto animation = make<QWAnimationInterpolator>();
  animation->setDuration(animationDuration());
  animation->setValues(arrayOf(effectStrength_, to));
  animation->setUpdateBlock([self = Ref<QWBlurModalViewController>(this)](auto&, const Object& ratio) {
    self->renderBlurWithRatio(unboxed<float>(ratio));
  });
  animation->setEventBlock([=](auto&, QWAnimationEvent event) {
    if (event == QWAnimationEventDidEnd && completion) completion();
  });
  animation->startInManager(animationManager());
}
