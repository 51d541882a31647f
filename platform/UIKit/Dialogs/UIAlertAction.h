// A button of an alert, with the function that it calls.
#pragma once
#include "platform/Runtime/Runtime.h"

class UIAlertAction;

enum UIAlertActionStyle : int64_t {
  UIAlertActionStyleDefault,
  UIAlertActionStyleCancel,
  UIAlertActionStyleDestructive
};

class UIAlertAction : public NSObject {
  OBJECT(UIAlertAction, NSObject)
  using Handler = std::function<void(const Ref<UIAlertAction>&)>;
  static Ref<UIAlertAction> actionWithTitleStyleHandler(const String& title, UIAlertActionStyle style,
                                                        const Handler& handler);
  READONLY(String, title)
  READONLY(UIAlertActionStyle, style)
  void runHandler();

 private:
  String title_;
  UIAlertActionStyle style_ = UIAlertActionStyleDefault;
  Handler handler_;
};
