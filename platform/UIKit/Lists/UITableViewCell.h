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

class UITableViewCell : public UIView {
  OBJECT(UITableViewCell, UIView)
  UITableViewCell() { selectionStyle_ = UITableViewCellSelectionStyleBlue; }
  PROPERTY(UITableViewCellAccessoryType, accessoryType, setAccessoryType)
  PROPERTY(UITableViewCellAccessoryType, editingAccessoryType, setEditingAccessoryType)
  PROPERTY(UITableViewCellSelectionStyle, selectionStyle, setSelectionStyle)
  PROPERTY(UITableViewCellEditingStyle, editingStyle, setEditingStyle)
};
