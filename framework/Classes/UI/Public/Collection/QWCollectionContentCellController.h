// An item that a small screen shows. The screen is told that it appears and disappears with each cell that it gets.
#pragma once
#include "framework/Classes/UI/Public/Collection/QWCollectionCellContentViewController.h"

class QWCollectionContentCellController : public QWCollectionCellController {
  OBJECT(QWCollectionContentCellController, QWCollectionCellController)
  void init(const Ref<QWCollectionCellContentViewController>& content);
  void dealloc() override;

  PROPERTY(Ref<QWCollectionCellContentViewController>, contentViewController, setContentViewController)
  void setContainerController(Ref<QWCollectionViewController> list) override;
  String identifier() override;

  void initView(const Ref<UIView>& cell) override;
  void setupView(const Ref<UIView>& cell) override;
  void viewDidAppear(const Ref<UIView>& cell) override;
  void viewDidDisappear() override;
  void setView(Ref<UIView> cell) override;
  PROPERTY(bool, isContentViewDidAppear, setIsContentViewDidAppear)

  void applyStyle() override;
  CGSize preferredSizeConstraintToSize(CGSize size);

  PROPERTY(Ref<QWCallback>, deselectionCallback, setDeselectionCallback)
  void didDeselect() { run(deselectionCallback()); }

 private:
  void endContent();
};
