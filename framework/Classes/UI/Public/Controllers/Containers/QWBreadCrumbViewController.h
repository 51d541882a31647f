// Shows the last screen of a path. A bar below it has a button for each screen of the path, which leads back to that
// screen.
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/QWTabViewController.h"

class QWBreadCrumbViewController : public QWTabViewController {
  OBJECT(QWBreadCrumbViewController, QWTabViewController)
  void setViewControllers(Array viewControllers) override;  // shows the last one
  void loadView() override;

  void pushViewControllerAnimated(const Ref<UIViewController>& controller, bool animated);
  void popViewControllerAnimated(bool animated);
  void popToRootViewControllerAnimated(bool animated);
  void tabViewDidSelectItemAtIndex(const Ref<QWTabView>&, uint64_t index) override;

 private:
  uint64_t depth() const;  // the number of screens before the one that is shown
  void goBackTo(uint64_t index, int64_t transition);
};
