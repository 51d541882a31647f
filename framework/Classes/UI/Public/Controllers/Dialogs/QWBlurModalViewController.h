// Shows a controller over a blurred, darkened and slightly smaller picture of the screen. It needs no owner while it
// shows.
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
  void renderBlurWithRatio(double ratio);  // of the whole effect
  void viewDidLayoutSubviews() override;

  // The effect. While the screen is presented, changes show at once.
  ACCESSORS(double, blurRadius, setBlurRadius)  // in points
  ACCESSORS(Ref<UIColor>, blurTintColor, setBlurTintColor)
  ACCESSORS(double, saturationDelta, setSaturationDelta)  // 1 leaves the colours as they are
  ACCESSORS(double, backgroundScale, setBackgroundScale)
  PROPERTY(double, animationDuration, setAnimationDuration)
  PROPERTY(UIStatusBarAnimation, statusBarAnimation, setStatusBarAnimation)

  PROPERTY(Ref<UIViewController>, contentViewController, setContentViewController)
  PROPERTY(bool, isPresented, setIsPresented)  // from its arrival until it has left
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
  void animateEffect(double to, const std::function<void()>& then);
  void redrawEffect();

  double blurRadius_ = 0, saturationDelta_ = 0, backgroundScale_ = 0;
  Ref<UIColor> blurTintColor_;
  double effectStrength_ = 0;          // of the effect, as it is rendered now
  Ref<QWAnimation> contentAnimation_;  // of the content, while it comes
  ScreenChange change_;                // a content that is told of one may ask for the other
  bool isDismissing_ = false;
  std::vector<std::function<void()>> dismissalCompletions_;  // run when it has left
};
