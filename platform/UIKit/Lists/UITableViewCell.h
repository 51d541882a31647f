// One row of a table.
#pragma once
#include "platform/UIKit/Lists/CellMark.h"
#include "platform/UIKit/Lists/ListCell.h"
#include "platform/UIKit/Lists/UITableViewDelegate.h"

enum UITableViewCellStyle : int64_t {
  UITableViewCellStyleDefault,
  UITableViewCellStyleValue1,   // the detail on the right
  UITableViewCellStyleValue2,   // a short name in front of the detail
  UITableViewCellStyleSubtitle  // the detail below
};
enum UITableViewCellAccessoryType : int64_t {
  UITableViewCellAccessoryNone,
  UITableViewCellAccessoryDisclosureIndicator,
  UITableViewCellAccessoryDetailDisclosureButton,
  UITableViewCellAccessoryCheckmark
};
enum UITableViewCellSelectionStyle : int64_t {
  UITableViewCellSelectionStyleNone,
  UITableViewCellSelectionStyleBlue,
  UITableViewCellSelectionStyleGray
};
enum UITableViewCellStateMask : uint64_t {
  UITableViewCellStateDefaultMask = 0,
  UITableViewCellStateShowingEditControlMask = 1,
  UITableViewCellStateShowingDeleteConfirmationMask = 2
};

class UIImageView;
class UILabel;

// What a cell's own views lie in. Found by its name.
class UITableViewCellContentView : public UIView {
  OBJECT(UITableViewCellContentView, UIView)
};

class UITableViewCell : public ListCell {
  OBJECT(UITableViewCell, ListCell)
  UITableViewCell();
  void init(CGRect frame) override;
  virtual void init(UITableViewCellStyle style, const String& reuseIdentifier);

  // Made when they are asked for. The default style has no detail label of its own.
  READONLY(Ref<UILabel>, textLabel)
  ACCESSORS(Ref<UILabel>, detailTextLabel, setDetailTextLabel)
  READONLY(Ref<UIImageView>, imageView)

  // At the right edge; a view comes before the type. While the row is edited the second pair takes their place.
  PROPERTY(UITableViewCellAccessoryType, accessoryType, setAccessoryType)
  ACCESSORS(Ref<UIView>, accessoryView, setAccessoryView)
  PROPERTY(UITableViewCellAccessoryType, editingAccessoryType, setEditingAccessoryType)
  ACCESSORS(Ref<UIView>, editingAccessoryView, setEditingAccessoryView)

  PROPERTY(UITableViewCellSelectionStyle, selectionStyle, setSelectionStyle)
  PROPERTY(int64_t, indentationLevel, setIndentationLevel)
  PROPERTY(CGFloat, indentationWidth, setIndentationWidth)
  void setHighlightedAnimated(bool highlighted, bool animated) override;

  // Editing shows the control of its style, and a grip for moving the row where the table allows that. The state says
  // which controls show; a row that is swiped or whose control is tapped asks for confirmation first.
  ACCESSORS(bool, editing, setEditing)
  virtual void setEditingAnimated(bool editing, bool animated);
  PROPERTY(UITableViewCellEditingStyle, editingStyle, setEditingStyle)
  PROPERTY(bool, showsReorderControl, setShowsReorderControl)
  uint64_t state() const { return state_; }
  virtual void willTransitionToState(uint64_t state);
  virtual void didTransitionToState(uint64_t) {}

  void prepareForReuse() override;
  void layoutSubviews() override;

  // ---- for the table
  struct TableSettings {
    Ref<UIColor> separator;  // nothing for none
    CGFloat indent = 0;      // of the separator
    bool movable = false;
  };
  void setTableSettings(const TableSettings& setting);
  const TableSettings& tableSettings() const { return tableSettings_; }
  void setConfirmingDeletion(bool confirming, bool animated);  // the deletion
  static constexpr CGFloat deletionWidth = 75;
  void setSlideOffset(CGFloat way);  // with the finger that swipes it
  CGFloat slideOffset() const { return slideOffset_; }

  void tapEditControl();
  void tapDetails();
  void confirm();
  OPERATION("tapEditControl", tapEditControl)
  OPERATION("tapDetails", tapDetails)
  OPERATION("confirm", confirm)

 protected:
  Ref<UIView> makeContentView() override;
  CGRect contentRect() const override;
  bool showsSelection() const override { return selectionStyle_ != UITableViewCellSelectionStyleNone; }
  void setSelectionShown(bool chosen) override;
  void updateAppearance() override { setNeedsLayout(); }

 private:
  void changeState(bool editing, bool confirming, bool animated);
  void addDeleteButton();
  void addReorderControl();
  void removeUnusedControls();
  bool showsGrip() const { return editing_ && tableSettings_.movable && showsReorderControl_; }
  void replaceAccessoryView(const char* key, Ref<UIView>& slot, const Ref<UIView>& view);
  void updateMark(Ref<CellMark>& slot, bool wanted, CellMark::Kind kind, const char* action);
  void layOutAccessory();
  void layOutTexts();
  void layOutSeparator();

  UITableViewCellStyle style_ = UITableViewCellStyleDefault;
  mutable Ref<UILabel> textLabel_, detailTextLabel_;
  mutable Ref<UIImageView> imageView_;
  Ref<UIView> accessoryView_, editingAccessoryView_, selectionShade_, deleteButton_;
  Ref<CellMark> accessory_, editControl_, grip_;
  Ref<CALayer> separator_;
  TableSettings tableSettings_;
  uint64_t state_ = 0;
  bool editing_ = false, confirming_ = false;
  CGFloat slideOffset_ = 0;                 // to the left, off the button that deletes
  CGFloat leftInset_ = 0, rightInset_ = 0;  // what controls and accessory leave no room for
};

EXCHANGEABLE(&UITableViewCell::setHighlightedAnimated)
