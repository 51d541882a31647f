// One row of a table.
#pragma once
#include "platform/UIKit/Views/UIView.h"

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
enum UITableViewCellEditingStyle : int64_t {
  UITableViewCellEditingStyleNone,
  UITableViewCellEditingStyleDelete,
  UITableViewCellEditingStyleInsert
};

// What a cell's own views lie in. Found by its name.
class UITableViewCellContentView : public UIView {
  OBJECT(UITableViewCellContentView, UIView)
};

class UITableViewCell : public UIView {
  OBJECT(UITableViewCell, UIView)
  UITableViewCell() { selectionStyle_ = UITableViewCellSelectionStyleBlue; }
  void init(CGRect frame) override;
  READONLY(Ref<UIView>, contentView)
  // Behind the content: the second one over the first, while the cell is selected.
  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)
  ACCESSORS(Ref<UIView>, selectedBackgroundView, setSelectedBackgroundView)
  ACCESSORS(bool, selected, setSelected)

  PROPERTY(UITableViewCellAccessoryType, accessoryType, setAccessoryType)
  PROPERTY(UITableViewCellAccessoryType, editingAccessoryType, setEditingAccessoryType)
  PROPERTY(UITableViewCellSelectionStyle, selectionStyle, setSelectionStyle)
  PROPERTY(UITableViewCellEditingStyle, editingStyle, setEditingStyle)

  void layoutSubviews() override;

 private:
  Ref<UIView> contentView_, backgroundView_, selectedBackgroundView_;
  bool selected_ = false;
};
