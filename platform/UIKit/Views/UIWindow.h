// The outermost view. It shows the view of a view controller on a screen, and passes on touches and keys.
#pragma once
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Views/ScreenChange.h"
#include "platform/UIKit/Views/UIView.h"

class UIViewController;

inline constexpr CGFloat UIWindowLevelNormal = 0, UIWindowLevelStatusBar = 1000, UIWindowLevelAlert = 2000;

class UIWindow : public UIView {
  OBJECT(UIWindow, UIView)
  void init(CGRect frame) override;  // a new window is hidden
  void setHidden(bool hidden) override;

  PROPERTY(Ref<UIScreen>, screen, setScreen)
  ACCESSORS(CGFloat, windowLevel, setWindowLevel)  // windows with higher levels are in front
  ACCESSORS(Ref<UIViewController>, rootViewController, setRootViewController)  // its view fills the window
  std::vector<Ref<UIViewController>> controllers() const;  // the root view controller, and those presented over it

  // The key window receives the keys that are typed.
  void makeKeyAndVisible();
  void makeKeyWindow();
  bool isKeyWindow() const;

  // Called for all touches and keys of this window.
  virtual void sendEvent(const Ref<UIEvent>& event);

  // Only UIResponder and UIView call `setFirstResponder`. Other code uses `becomeFirstResponder` and
  // `resignFirstResponder`.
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
