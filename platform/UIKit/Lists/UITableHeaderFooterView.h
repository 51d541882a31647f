// The header or footer of a table section, with a title.
#pragma once
#include "platform/UIKit/Lists/UITableView.h"

class UILabel;

class UITableHeaderFooterView : public UIView {
  OBJECT(UITableHeaderFooterView, UIView)
  void init(CGRect frame) override;
  PROPERTY(Weak<UITableView>, tableView, setTableView)
  READONLY(Ref<UILabel>, textLabel)

  void setFooter(bool isFooter) { isFooter_ = isFooter; }
  CGSize sizeThatFits(CGSize size) const override;  // the height that the title needs
  void layoutSubviews() override;

 protected:
  void updateAppearance() override;

 private:
  bool isInGroupedTable() const;
  Ref<UILabel> label_;
  bool isFooter_ = false;
};
