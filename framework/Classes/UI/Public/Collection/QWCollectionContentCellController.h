// Controls a list item whose content is shown by a QWCollectionCellContentViewController.
#pragma once
#include "framework/Classes/UI/Public/Collection/CellControllerWithContent.h"

class QWCollectionContentCellController : public CellControllerWithContent<QWCollectionCellController> {
  OBJECT(QWCollectionContentCellController, CellControllerWithContent<QWCollectionCellController>)
  void init(const Ref<QWCollectionCellContentViewController>& content);

  PROPERTY(Ref<QWCollectionCellContentViewController>, contentViewController, setContentViewController)
  bool isContentViewDidAppear() const { return isContentShown(); }
  CGSize preferredSizeConstraintToSize(CGSize size);

  PROPERTY(Ref<QWCallback>, deselectionCallback, setDeselectionCallback)
  void didDeselect() { runCallback(deselectionCallback()); }
};
