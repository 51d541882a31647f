// The bubble above a selected annotation. It shows the title and subtitle, unless a subclass has other content.
#pragma once
#include "platform/UIKit/Views/UIView.h"

class UILabel;

class MKCalloutView : public UIView {
  OBJECT(MKCalloutView, UIView)
  void init(CGRect frame) override;
  ACCESSORS(String, calloutTitle, setCalloutTitle)
  ACCESSORS(String, calloutSubtitle, setCalloutSubtitle)
  void setAccessoryViews(const Ref<UIView>& left, const Ref<UIView>& right);

  virtual Ref<UIView> detailView() const { return {}; }  // the view that a subclass shows instead of the texts
  virtual CGFloat UICalloutViewMinimumWidth() const { return 43; }
  virtual CGSize _preferredContentSize() const;  // includes the arrow

  void drawRect(CGRect rect) override;
  void layoutSubviews() override;

 protected:
  static constexpr CGFloat arrowHeight = 13, edge = 1, cornerRadius = 7;

 private:
  Ref<UILabel> title_, subtitle_;
  Ref<UIView> left_, right_;
};
