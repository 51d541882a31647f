// The cell of a row. It tells its row when it is laid out and when what it shows may need another size, and may have
// pictures of its own for the standard accessories.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

class QWTableViewCellController;

class QWUITableViewCell : public UITableViewCell {
  OBJECT(QWUITableViewCell, UITableViewCell)
  static Ref<QWUITableViewCell> sharedInstance();  // styles are looked up for it while a row has no cell
  static Object newSharedInstance(Class& receiver);
  OPERATION("newSharedInstance", newSharedInstance)
  void init(UITableViewCellStyle style, const String& reuseIdentifier) override;
  void init(UITableViewCellStyle style, const String& reuseIdentifier, const Ref<QWTableViewCellController>& delegate);
  void dealloc() override;

  PROPERTY(Weak<QWTableViewCellController>, delegate, setDelegate)  // the row that it shows
  String syncControllerViewBindingContextId();                      // what is bound in it goes with the cell

  // In place of what the system draws. They show whenever the accessory is of that type.
  ACCESSORS(Ref<UIImage>, disclosureIndicatorImage, setDisclosureIndicatorImage)
  ACCESSORS(Ref<UIImage>, highlightedDisclosureIndicatorImage, setHighlightedDisclosureIndicatorImage)
  ACCESSORS(Ref<UIImage>, checkMarkImage, setCheckMarkImage)
  ACCESSORS(Ref<UIImage>, highlightedCheckMarkImage, setHighlightedCheckMarkImage)
  ACCESSORS(Ref<UIButton>, disclosureButton, setDisclosureButton)
  void setAccessoryType(UITableViewCellAccessoryType type) override;

  ACCESSORS(uint64_t, editingMask, setEditingMask)  // the controls that show
  void willTransitionToState(uint64_t state) override;
  void setHighlightedAnimated(bool highlighted, bool animated) override;  // comes to the front of the other rows

  // What its content would like to have; FLT_MAX where it doesn't say.
  CGSize preferedSizeConstraintToSize(CGSize room);
  double preferedHeightConstraintToWidth(double width);
  double preferedWidthConstraintToHeight(double height);
  void layoutSubviews() override;

 private:
  struct AccessoryImages {
    Ref<UIImage> normal, highlighted;
  };
  void showAccessoryImages(const AccessoryImages& pictures, int64_t tag);
  Ref<UIImageView> accessoryImageViewWithTag(int64_t tag) const;

  AccessoryImages disclosureImages_, checkMarkImages_;
  Ref<UIButton> disclosureButton_;
  uint64_t editingMask_ = 0;
  String syncControllerViewBindingContextId_;
};
