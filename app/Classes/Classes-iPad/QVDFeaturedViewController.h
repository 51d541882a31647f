// The first screen on a tablet. It shows the films that the catalogue recommends, one per page.
#pragma once
#include "app/Classes/Framework/QVDGridTableViewController.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"

class QVDFeaturedViewController : public QVDGridTableViewController {
  OBJECT(QVDFeaturedViewController, QVDGridTableViewController)
  void postInit() override;
  void dealloc() override;
  void setupGrid() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  Ref<QVDViewTemplate> viewTemplateFor(const Object&) override { return film_; }

  void showSettingsViewPushToNewsletter(bool newsletter);  // in a popover of the button in the navigation bar
  Ref<QWPopoverController> settings() const { return settings_.get(); }

 private:
  void dismissSettingsThen(const std::function<void()>& next);
  void observeAccount();

  Ref<QVDViewTemplate> film_;
  Weak<QWPopoverController> settings_;
};
