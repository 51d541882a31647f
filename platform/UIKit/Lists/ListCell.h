// The view that shows one item of a list. Lists reuse it for other items.
#pragma once
#include "platform/UIKit/Views/UIView.h"

// How the list draws a cell, either at its final position or at one end of an animation.
struct CellAppearance {
  CGRect frame;
  CGFloat alpha = 1;
  int64_t zIndex = 0;
};

class ListCell : public UIView {
  OBJECT(ListCell, UIView)
  void init(CGRect frame) override;
  READONLY(String, reuseIdentifier)
  READONLY(Ref<UIView>, contentView)  // contains the cell's own views

  // Both lie behind the content. `selectedBackgroundView` covers `backgroundView` while the cell is selected or
  // highlighted.
  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)
  ACCESSORS(Ref<UIView>, selectedBackgroundView, setSelectedBackgroundView)

  ACCESSORS(bool, selected, setSelected)
  ACCESSORS(bool, highlighted, setHighlighted)  // while a finger presses the cell
  virtual void setSelectedAnimated(bool selected, bool animated);
  virtual void setHighlightedAnimated(bool highlighted, bool animated);

  virtual void prepareForReuse();

  void layoutSubviews() override;
  bool pointInsideWithEvent(CGPoint point, const Ref<UIEvent>& event) override;

  // Used by the list, and by code that creates cells.
  void setReuseIdentifier(const String& identifier) { reuseIdentifier_ = identifier; }
  void applyAppearance(const CellAppearance& appearance);
  void setDisappearing(bool leaving) { isDisappearing_ = leaving; }  // a disappearing cell ignores touches

 protected:
  virtual Ref<UIView> makeContentView();
  virtual CGRect contentRect() const { return bounds(); }
  virtual bool showsSelection() const { return true; }  // if false, a selected cell looks like any other
  virtual void setSelectionShown(bool shown);

 private:
  void setStateFlag(const char* key, bool& flag, bool value, bool animated);

  String reuseIdentifier_;
  Ref<UIView> contentView_, backgroundView_, selectedBackgroundView_;
  bool selected_ = false, highlighted_ = false, isDisappearing_ = false, isSelectionShown_ = false;
  // The last alpha that the list has set. The list sets it again only when its own value changes, so an alpha that
  // other code has set in between is kept.
  CGFloat alphaOfList_ = 1;
};
