// The outermost view: it shows a controller's view on a screen and hands events on.
#pragma once
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Views/ScreenChange.h"
#include "platform/UIKit/Views/UIView.h"

class UIViewController;

inline constexpr CGFloat UIWindowLevelNormal = 0, UIWindowLevelStatusBar = 1000, UIWindowLevelAlert = 2000;

class UIWindow : public UIView {
  OBJECT(UIWindow, UIView)
  void init(CGRect frame) override;  // hidden until somebody shows it
  void setHidden(bool hidden) override;

  PROPERTY(Ref<UIScreen>, screen, setScreen)
  ACCESSORS(CGFloat, windowLevel, setWindowLevel)                              // higher ones lie in front
  ACCESSORS(Ref<UIViewController>, rootViewController, setRootViewController)  // its view fills the window
  std::vector<Ref<UIViewController>> controllers() const;  // the root, and what is presented over it

  // The key window gets what is typed.
  void makeKeyAndVisible();
  void makeKeyWindow();
  bool isKeyWindow() const;

  // Every touch and key of this window comes through here.
  virtual void sendEvent(const Ref<UIEvent>& event);

  // Kept by the responders themselves.
  Ref<UIResponder> firstResponder() const { return firstResponder_; }
  void setFirstResponder(const Ref<UIResponder>& responder);

  Ref<UIResponder> nextResponder() const override;  // the application

 protected:
  void dealloc() override;

 private:
  void insertLayerByLevel();
  void showController(UIViewController& controller);

  Ref<UIViewController> rootViewController_;
  ScreenChange change_;
  CGFloat windowLevel_ = UIWindowLevelNormal;
  Weak<UIResponder> firstResponder_;
};
