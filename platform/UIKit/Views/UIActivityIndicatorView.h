// A turning wheel that shows that something is in progress.
#pragma once
#include "platform/UIKit/Views/UIView.h"

enum UIActivityIndicatorViewStyle : int64_t {
  UIActivityIndicatorViewStyleWhiteLarge,
  UIActivityIndicatorViewStyleWhite,
  UIActivityIndicatorViewStyleGray
};

class UIActivityIndicatorView : public UIView {
  OBJECT(UIActivityIndicatorView, UIView)
  UIActivityIndicatorView();
  void init(CGRect frame) override;  // an empty frame gets the standard size of the style
  void init(UIActivityIndicatorViewStyle style);

  PROPERTY(UIActivityIndicatorViewStyle, activityIndicatorViewStyle, setActivityIndicatorViewStyle)
  PROPERTY(Ref<UIColor>, color, setColor)  // replaces the color of the style
  PROPERTY(bool, hidesWhenStopped, setHidesWhenStopped)

  void startAnimating();
  void stopAnimating();
  bool isAnimating() const { return animating_; }

  CGSize sizeThatFits(CGSize size) const override;
  void layoutSubviews() override;
  void didMoveToWindow() override;

 protected:
  void updateAppearance() override;

 private:
  void startOrStopSpinning();
  Ref<UIView> wheel_;
  bool animating_ = false;
};
