// Stands above or below a section of a table, with its title.
#pragma once
#include "platform/UIKit/Lists/UITableView.h"

class UILabel;

class UITableHeaderFooterView : public UIView {
  OBJECT(UITableHeaderFooterView, UIView)
  void init(CGRect frame) override;
  PROPERTY(Weak<UITableView>, tableView, setTableView)  // the one that it stands in
  READONLY(Ref<UILabel>, textLabel)

  void setFooter(bool isFooter) { isFooter_ = isFooter; }
  CGSize sizeThatFits(CGSize size) const override;  // as high as the title needs
  void layoutSubviews() override;

 protected:
  void updateAppearance() override;

 private:
  bool isInGroupedTable() const;
  Ref<UILabel> label_;
  bool isFooter_ = false;
};
