// One row of a table. Its background follows its place in the section: rows of a grouped one look like one block.
#pragma once
#include "framework/Classes/Styles/QWStyleDelegate.h"
#include "platform/UIKit/Lists/UITableView.h"

class QWTableViewCellController : public NSObject, public QWStyleDelegate {
  OBJECT(QWTableViewCellController, NSObject)
  PROPERTY(Weak<UITableView>, tableView, setTableView)
  PROPERTY(IndexPath, indexPath, setIndexPath)
  PROPERTY(int64_t, numberOfRowsInSection, setNumberOfRowsInSection)

  uint64_t viewCornerStyleWithStyle(View view, Style style) override;
  int64_t viewBorderStyleWithStyle(View view, Style style) override;
  int64_t viewSeparatorStyleWithStyle(View view, Style style) override;
  Ref<UIColor> separatorColorForViewWithStyle(View view, Style style) override;
  bool objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner, const QWClassPropertyDescriptor& property,
                                                      Style style) override;

 private:
  bool isGrouped() const;
  bool isFirst() const { return indexPath_ && indexPath_->row() == 0; }
  bool isLast() const { return indexPath_ && indexPath_->row() == numberOfRowsInSection_ - 1; }
};
