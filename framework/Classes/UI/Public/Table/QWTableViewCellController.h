// One row of a table. Its background follows its place in the section: rows of a grouped one look like one block.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"
#include "platform/UIKit/Lists/UITableView.h"

class QWTableViewCellController;
using QWTableViewCellControllerSizeBlock = std::function<CGSize(const Ref<QWTableViewCellController>&)>;

class QWTableViewCellController : public QWCollectionCellController {
  OBJECT(QWTableViewCellController, QWCollectionCellController)
  PROPERTY(Weak<UITableView>, tableView, setTableView)
  PROPERTY(int64_t, numberOfRowsInSection, setNumberOfRowsInSection)

  PROPERTY(int64_t, indentationLevel, setIndentationLevel)

  Ref<UIView> loadView() override;

  // Its size is worked out when the table asks for it and it was called invalid since.
  void postInit() override;
  PROPERTY(QWTableViewCellControllerSizeBlock, sizeBlock, setSizeBlock)  // in place of computeSize
  virtual CGSize computeSize() { return size(); }
  CGSize measuredSize() override;
  PROPERTY(bool, invalidatedSize, setInvalidatedSize)
  PROPERTY(bool, sizeHasBeenQueriedByTableView, setSizeHasBeenQueriedByTableView)  // just now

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
