// What a list shows one of its items in, and later another one.
#pragma once
#include "platform/UIKit/Views/UIView.h"

// How an item shows where it stands, or on its way there.
struct CellAppearance {
  CGRect frame;
  CGFloat alpha = 1;
  int64_t zIndex = 0;
};

class ListCell : public UIView {
  OBJECT(ListCell, UIView)
  void init(CGRect frame) override;
  READONLY(String, reuseIdentifier)
  READONLY(Ref<UIView>, contentView)  // everything that the cell shows lies in it

  // Behind the content: the second one over the first, while the cell is selected or highlighted.
  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)
  ACCESSORS(Ref<UIView>, selectedBackgroundView, setSelectedBackgroundView)

  ACCESSORS(bool, selected, setSelected)
  ACCESSORS(bool, highlighted, setHighlighted)  // a finger is on it
  virtual void setSelectedAnimated(bool selected, bool animated);
  virtual void setHighlightedAnimated(bool highlighted, bool animated);

  virtual void prepareForReuse();

  void layoutSubviews() override;
  bool pointInsideWithEvent(CGPoint point, const Ref<UIEvent>& event) override;

  // What the list does with it.
  void setReuseIdentifier(const String& identifier) { reuseIdentifier_ = identifier; }
  void applyAppearance(const CellAppearance& look);
  void setDisappearing(bool leaving) { isDisappearing_ = leaving; }  // it can't be touched any more

 protected:
  virtual Ref<UIView> makeContentView();
  virtual CGRect contentRect() const { return bounds(); }
  virtual bool showsSelection() const { return true; }  // whether selection and highlight can be seen
  virtual void setSelectionShown(bool chosen);

 private:
  void setStateFlag(const char* key, bool& slot, bool value, bool animated);

  String reuseIdentifier_;
  Ref<UIView> contentView_, backgroundView_, selectedBackgroundView_;
  bool selected_ = false, highlighted_ = false, isDisappearing_ = false, isSelectionShown_ = false;
  CGFloat alphaOfList_ = 1;  // that the list gave it
};
