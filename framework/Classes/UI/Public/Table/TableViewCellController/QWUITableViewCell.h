// The cell of a QWTableViewCellController. It calls that controller for each layout, and invalidates the row's size
// when the layout of its content is invalidated. Custom images can replace the standard accessories.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

class QWTableViewCellController;

class QWUITableViewCell : public UITableViewCell {
  OBJECT(QWUITableViewCell, UITableViewCell)
  static Ref<QWUITableViewCell> sharedInstance();  // for style lookups while a row has no cell
  static Object newSharedInstance(Class& receiver);
  OPERATION("newSharedInstance", newSharedInstance)
  void init(UITableViewCellStyle style, const String& reuseIdentifier) override;
  void init(UITableViewCellStyle style, const String& reuseIdentifier, const Ref<QWTableViewCellController>& delegate);
  void dealloc() override;

  PROPERTY(Weak<QWTableViewCellController>, delegate, setDelegate)  // the row that the cell shows
  String syncControllerViewBindingContextId();  // its bindings are removed when the cell is destroyed

  // These images and the button replace the system's accessories of the corresponding types.
  ACCESSORS(Ref<UIImage>, disclosureIndicatorImage, setDisclosureIndicatorImage)
  ACCESSORS(Ref<UIImage>, highlightedDisclosureIndicatorImage, setHighlightedDisclosureIndicatorImage)
  ACCESSORS(Ref<UIImage>, checkMarkImage, setCheckMarkImage)
  ACCESSORS(Ref<UIImage>, highlightedCheckMarkImage, setHighlightedCheckMarkImage)
  ACCESSORS(Ref<UIButton>, disclosureButton, setDisclosureButton)
  void setAccessoryType(UITableViewCellAccessoryType type) override;

  ACCESSORS(uint64_t, editingMask, setEditingMask)  // a bit mask of the visible editing controls
  void willTransitionToState(uint64_t state) override;
  void setHighlightedAnimated(bool highlighted, bool animated) override;  // moves a highlighted cell to the front

  // These functions return the preferred size of the content, or FLT_MAX if it has no preference.
  CGSize preferedSizeConstraintToSize(CGSize constraint);
  double preferedHeightConstraintToWidth(double width);
  double preferedWidthConstraintToHeight(double height);
  void layoutSubviews() override;

 private:
  struct AccessoryImages {
    Ref<UIImage> normal, highlighted;
  };
  void showAccessoryImages(const AccessoryImages& images, int64_t tag);
  Ref<UIImageView> accessoryImageViewWithTag(int64_t tag) const;

  AccessoryImages disclosureImages_, checkMarkImages_;
  Ref<UIButton> disclosureButton_;
  uint64_t editingMask_ = 0;
  String syncControllerViewBindingContextId_;
};
