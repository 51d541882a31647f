// The cell of a QWTableViewCellController. It calls its row for each layout, and invalidates the row's size when its
// content changes. Custom images can replace the standard accessories.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

class QWTableViewCellController;

class QWUITableViewCell : public UITableViewCell {
  OBJECT(QWUITableViewCell, UITableViewCell)
  static Ref<QWUITableViewCell> sharedInstance();  // stands in for a row's cell in style lookups while the row has none
  static Object newSharedInstance(Class& receiver);
  OPERATION("newSharedInstance", newSharedInstance)
  void init(UITableViewCellStyle style, const String& reuseIdentifier) override;
  void init(UITableViewCellStyle style, const String& reuseIdentifier, const Ref<QWTableViewCellController>& delegate);
  void dealloc() override;

  PROPERTY(Weak<QWTableViewCellController>, delegate, setDelegate)  // the row that the cell shows
  String syncControllerViewBindingContextId();  // its bindings are removed when the cell is destroyed

  // These replace the system's accessories of the corresponding types.
  ACCESSORS(Ref<UIImage>, disclosureIndicatorImage, setDisclosureIndicatorImage)
  ACCESSORS(Ref<UIImage>, highlightedDisclosureIndicatorImage, setHighlightedDisclosureIndicatorImage)
  ACCESSORS(Ref<UIImage>, checkMarkImage, setCheckMarkImage)
  ACCESSORS(Ref<UIImage>, highlightedCheckMarkImage, setHighlightedCheckMarkImage)
  ACCESSORS(Ref<UIButton>, disclosureButton, setDisclosureButton)
  void setAccessoryType(UITableViewCellAccessoryType type) override;

  ACCESSORS(uint64_t, editingMask, setEditingMask)  // bits for the visible editing controls
  void willTransitionToState(uint64_t state) override;
  void setHighlightedAnimated(bool highlighted, bool animated) override;  // moves a highlighted cell to the front

  // Return the preferred size of the content, or FLT_MAX if it has no preference.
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
