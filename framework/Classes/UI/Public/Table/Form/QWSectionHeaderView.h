// The title above a section: a text on a background, as high as it needs to be in its table.
//
// It looks like the table that it belongs to, grouped or plain, unless a sheet says anything about it.
#pragma once
#include "framework/Classes/Styles/QWStyleView.h"

class QWTableViewController;
class UILabel;
class UITableView;

class QWSectionHeaderView : public QWStyleView {
  OBJECT(QWSectionHeaderView, QWStyleView)
  PROPERTY(Ref<UILabel>, label, setLabel)  // there from the first text on
  ACCESSORS(String, text, setText, Copy)
  PROPERTY(UIEdgeInsets, contentInsets, setContentInsets)  // around the text
  ACCESSORS(Weak<QWTableViewController>, tableViewController, setTableViewController)

  void postInit() override;
  void setupDefaults();
  void removeDefaults();
  CGSize sizeThatFits(CGSize) const override;  // in its table
  void layoutSubviews() override;
  void dealloc() override;

 protected:
  virtual void applyLabelDefaults(bool isGrouped);  // where no sheet says anything

  // Room between the text and the edges of the view.
  struct Margins {
    CGFloat side, above, below;
  };
  virtual Margins margins(bool isGrouped) const;
  virtual String displayedText(bool /*isGrouped*/) const { return text_; }

 private:
  Ref<UITableView> tableView() const;
  CGRect textFrame(const Ref<UITableView>& table) const;
  CGSize sizeForTextFrame(CGRect text, const Ref<UITableView>& table) const;

  String text_;
  Weak<QWTableViewController> tableViewController_;
};

// The same below a section.
class QWSectionFooterView : public QWSectionHeaderView {
  OBJECT(QWSectionFooterView, QWSectionHeaderView)
 protected:
  void applyLabelDefaults(bool isGrouped) override;
  Margins margins(bool isGrouped) const override;
  String displayedText(bool isGrouped) const override;
};
