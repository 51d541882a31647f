// Shows all its children on top of each other. The first one is at the bottom, and each fills the complete view.
#pragma once
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

class QWStackViewController : public QWViewController {
  OBJECT(QWStackViewController, QWViewController)
  void init(const Array& viewControllers);
  static Ref<QWStackViewController> stackViewControllerWithViewControllers(const Array& viewControllers) {
    return make<QWStackViewController>(viewControllers);
  }
  ACCESSORS(Array, viewControllers, setViewControllers, Copy)
  void viewWillAppear(bool animated) override;

 private:
  void replaceChildren(const Array& oldChildren);
  void addChildView(const Ref<UIView>& child);

  Array viewControllers_;
  ScreenChange childrenChange_;  // lets children change the list again while it is being changed
};
