// The title above a section: a text with a background. Its height depends on the text and on the width of the table.
//
// The default appearance depends on the style of the table, plain or grouped. A style sheet replaces it.
#pragma once
#include "framework/Classes/Styles/QWStyleView.h"

class QWTableViewController;
class UILabel;
class UITableView;

class QWSectionHeaderView : public QWStyleView {
  OBJECT(QWSectionHeaderView, QWStyleView)
  PROPERTY(Ref<UILabel>, label, setLabel)  // null until a text is set
  ACCESSORS(String, text, setText, Copy)
  PROPERTY(UIEdgeInsets, contentInsets, setContentInsets)  // around the text
  ACCESSORS(Weak<QWTableViewController>, tableViewController, setTableViewController)

  void postInit() override;
  void setupDefaults();
  void removeDefaults();
  CGSize sizeThatFits(CGSize) const override;  // depends on the table, not on the argument
  void layoutSubviews() override;
  void dealloc() override;

 protected:
  virtual void applyLabelDefaults(bool isGrouped);  // the default appearance, without a style sheet

  // Space around the text, in addition to `contentInsets` and to the margin of the table's cells.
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

// The text below a section.
class QWSectionFooterView : public QWSectionHeaderView {
  OBJECT(QWSectionFooterView, QWSectionHeaderView)
 protected:
  void applyLabelDefaults(bool isGrouped) override;
  Margins margins(bool isGrouped) const override;
  String displayedText(bool isGrouped) const override;
};
