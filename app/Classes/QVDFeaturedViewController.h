// The first screen of the tablet: the films that the catalogue recommends, one a page.
#pragma once
#include "app/Classes/Framework/QVDGridTableViewController.h"

class QVDFeaturedViewController : public QVDGridTableViewController {
  OBJECT(QVDFeaturedViewController, QVDGridTableViewController)
  void postInit() override;
  void setupGrid() override;
  void viewDidLoad() override;
  Ref<QVDViewTemplate> viewTemplateFor(const Object&) override { return film_; }

 private:
  Ref<QVDViewTemplate> film_;
};
