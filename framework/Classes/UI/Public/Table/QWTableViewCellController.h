// One row of a table. Its background follows its place in the section: rows of a grouped one look like one block.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"
#include "platform/UIKit/Lists/UITableView.h"

class QWTableViewCellController : public QWCollectionCellController {
  OBJECT(QWTableViewCellController, QWCollectionCellController)
  PROPERTY(Weak<UITableView>, tableView, setTableView)
  PROPERTY(int64_t, numberOfRowsInSection, setNumberOfRowsInSection)

  uint64_t viewCornerStyleWithStyle(View view, Style style) override;
  int64_t viewBorderStyleWithStyle(View view, Style style) override;
  int64_t viewSeparatorStyleWithStyle(View view, Style style) override;
  Ref<UIColor> separatorColorForViewWithStyle(View view, Style style) override;
  bool objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner, const QWClassPropertyDescriptor& property,
                                                      Style style) override;

 private:
  bool isGrouped() const;
  bool isFirst() const { return indexPath() && indexPath()->row() == 0; }
  bool isLast() const { return indexPath() && indexPath()->row() == numberOfRowsInSection_ - 1; }
};
