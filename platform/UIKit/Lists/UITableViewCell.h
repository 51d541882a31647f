// One row of a table.
#pragma once
#include "platform/UIKit/Lists/CellMark.h"
#include "platform/UIKit/Lists/ListCell.h"
#include "platform/UIKit/Lists/UITableViewDelegate.h"

enum UITableViewCellStyle : int64_t {
  UITableViewCellStyleDefault,
  UITableViewCellStyleValue1,   // the detail text is at the right edge
  UITableViewCellStyleValue2,   // a short name at the left edge, followed by the detail text
  UITableViewCellStyleSubtitle  // the detail text is below the main text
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

// Contains the views of a table cell. Other code looks this class up by its name.
class UITableViewCellContentView : public UIView {
  OBJECT(UITableViewCellContentView, UIView)
};

class UITableViewCell : public ListCell {
  OBJECT(UITableViewCell, ListCell)
  UITableViewCell();
  void init(CGRect frame) override;
  virtual void init(UITableViewCellStyle style, const String& reuseIdentifier);

  // Created on first use. The default style has no detail label unless one is set.
  READONLY(Ref<UILabel>, textLabel)
  ACCESSORS(Ref<UILabel>, detailTextLabel, setDetailTextLabel)
  READONLY(Ref<UIImageView>, imageView)

  // Accessories are shown at the right edge. A view takes precedence over a type. While the row is edited, the editing
  // accessories replace the others.
  PROPERTY(UITableViewCellAccessoryType, accessoryType, setAccessoryType)
  ACCESSORS(Ref<UIView>, accessoryView, setAccessoryView)
  PROPERTY(UITableViewCellAccessoryType, editingAccessoryType, setEditingAccessoryType)
  ACCESSORS(Ref<UIView>, editingAccessoryView, setEditingAccessoryView)

  PROPERTY(UITableViewCellSelectionStyle, selectionStyle, setSelectionStyle)
  PROPERTY(int64_t, indentationLevel, setIndentationLevel)
  PROPERTY(CGFloat, indentationWidth, setIndentationWidth)
  void setHighlightedAnimated(bool highlighted, bool animated) override;

  // While a row is edited, it shows the control of its editing style. If `showsReorderControl` is set and the row can
  // be moved, it also shows a grip. A swipe over the row, or a tap on its delete control, only shows the Delete button.
  // `state` tells whether the control and the button are visible.
  ACCESSORS(bool, editing, setEditing)
  virtual void setEditingAnimated(bool editing, bool animated);
  PROPERTY(UITableViewCellEditingStyle, editingStyle, setEditingStyle)
  PROPERTY(bool, showsReorderControl, setShowsReorderControl)
  uint64_t state() const { return state_; }
  virtual void willTransitionToState(uint64_t state);
  virtual void didTransitionToState(uint64_t) {}

  void prepareForReuse() override;
  void layoutSubviews() override;

  // ---- called by the table
  struct TableSettings {
    Ref<UIColor> separatorColor;  // null hides the separator
    CGFloat separatorIndent = 0;
    bool movable = false;
  };
  void setTableSettings(const TableSettings& settings);
  const TableSettings& tableSettings() const { return tableSettings_; }
  void setConfirmingDeletion(bool confirming, bool animated);  // shows the Delete button
  static constexpr CGFloat deletionWidth = 75;
  void setSlideOffset(CGFloat offset);  // moves the content to the left while a finger swipes the row
  CGFloat slideOffset() const { return slideOffset_; }

  void tapEditControl();
  void tapDetails();
  void confirmDeletion();
  OPERATION("tapEditControl", tapEditControl)
  OPERATION("tapDetails", tapDetails)
  OPERATION("confirmDeletion", confirmDeletion)

 protected:
  Ref<UIView> makeContentView() override;
  CGRect contentRect() const override;
  bool showsSelection() const override { return selectionStyle_ != UITableViewCellSelectionStyleNone; }
  void setSelectionShown(bool shown) override;
  void updateAppearance() override { setNeedsLayout(); }

 private:
  void changeEditingState(bool editing, bool confirming, bool animated);
  void addDeleteButton();
  void addReorderControl();
  void removeUnusedControls();
  bool showsGrip() const { return editing_ && tableSettings_.movable && showsReorderControl_; }
  void replaceAccessoryView(const char* key, Ref<UIView>& slot, const Ref<UIView>& view);
  void addOrRemoveMark(Ref<CellMark>& slot, bool isShown, CellMark::Kind kind, const char* action);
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
  CGFloat slideOffset_ = 0;                 // how far the content has moved to the left to reveal the Delete button
  CGFloat leftInset_ = 0, rightInset_ = 0;  // the width that controls and accessories take from the content
};

EXCHANGEABLE(&UITableViewCell::setHighlightedAnimated)
