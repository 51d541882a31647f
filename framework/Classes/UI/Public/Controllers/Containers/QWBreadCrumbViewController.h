// A path of screens, from a first one to the one that shows. Each has a crumb below, which leads back to it.
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/QWTabViewController.h"

class QWBreadCrumbViewController : public QWTabViewController {
  OBJECT(QWBreadCrumbViewController, QWTabViewController)
  void setViewControllers(Array viewControllers) override;  // the last one shows
  void loadView() override;

  void pushViewControllerAnimated(const Ref<UIViewController>& controller, bool animated);
  void popViewControllerAnimated(bool animated);
  void popToRootViewControllerAnimated(bool animated);
  void tabViewDidSelectItemAtIndex(const Ref<QWTabView>&, uint64_t index) override;

 private:
  uint64_t depth() const;  // how many screens lie behind the one that shows
  void goBackTo(uint64_t index, int64_t transition);
};
