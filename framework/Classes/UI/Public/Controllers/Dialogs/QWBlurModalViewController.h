// Shows a controller in front of a blurred, tinted and slightly smaller image of the screen. It retains itself while it
// is visible.
//
//   make<QWBlurModalViewController>(film)->presentFromViewControllerAnimatedCompletion(screen, true, nullptr);
#pragma once
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

class QWAnimation;
class QWAnimationManager;
class UIImage;
class UIImageView;

class QWBlurModalViewController : public QWViewController {
  OBJECT(QWBlurModalViewController, QWViewController)
  void init(const Ref<UIViewController>& content);

  void presentFromViewControllerAnimatedCompletion(const Ref<UIViewController>& controller, bool animated,
                                                   Completion completion);
  void dismissViewControllerAnimatedCompletion(bool animated, Completion completion) override;
  void renderBlurWithRatio(double ratio);  // 0 draws no effect, 1 the full effect
  void viewDidLayoutSubviews() override;

  // The properties of the effect. Once the opening animation has ended, changes are visible at once.
  ACCESSORS(double, blurRadius, setBlurRadius)  // in points
  ACCESSORS(Ref<UIColor>, blurTintColor, setBlurTintColor)
  ACCESSORS(double, saturationDelta, setSaturationDelta)  // 1 leaves the colours unchanged
  ACCESSORS(double, backgroundScale, setBackgroundScale)
  PROPERTY(double, animationDuration, setAnimationDuration)
  PROPERTY(UIStatusBarAnimation, statusBarAnimation, setStatusBarAnimation)

  PROPERTY(Ref<UIViewController>, contentViewController, setContentViewController)
  PROPERTY(bool, isPresented, setIsPresented)  // true after the opening animation
  PROPERTY(Ref<UIImage>, renderScreenImage, setRenderScreenImage)
  PROPERTY(Ref<UIImageView>, blurView, setBlurView)
  PROPERTY(Ref<UIView>, presentedInView, setPresentedInView)
  PROPERTY(Ref<QWBlurModalViewController>, selfRetain, setSelfRetain)
  PROPERTY(Ref<QWAnimationManager>, animationManager, setAnimationManager)

 private:
  void startPresentation(const Ref<UIViewController>& controller, bool animated, Completion completion);
  void takeBackgroundSnapshot();
  void updateBackgroundSnapshot();
  void finishPresentation(Completion completion);
  void startDismissal(bool animated);
  void animateBlurTo(double to, const std::function<void()>& completion);
  void redrawEffect();

  double blurRadius_ = 0, saturationDelta_ = 0, backgroundScale_ = 0;
  Ref<UIColor> blurTintColor_;
  double effectStrength_ = 0;          // from 0 (no effect) to 1, as in the current image
  Ref<QWAnimation> contentAnimation_;  // the opening animation of the content
  ScreenChange change_;                // lets the content dismiss the screen while it is being presented
  bool isDismissing_ = false;
  std::vector<std::function<void()>> dismissalCompletions_;  // run after the closing animation
};
