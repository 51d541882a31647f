// Shows all its children, one over the other: the first lies at the bottom, and each fills the whole view.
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
  void replaceChildren(const Array& former);
  void addChildView(const Ref<UIView>& child);

  Array viewControllers_;
  ScreenChange childrenChange_;  // a child that is told of one may ask for the next
};
