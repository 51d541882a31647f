// The channels of the catalogue, and after them the partners. Each opens its films.
#pragma once
#include "app/Classes/Classes-iPad/QVDThumbnailsViewController.h"

class QVDPartner;

class QVDChannelsViewController : public QVDThumbnailsViewController {
  OBJECT(QVDChannelsViewController, QVDThumbnailsViewController)
  void setupGrid() override;
  void viewWillAppear(bool animated) override;
  void askForMore() override;
  void showPartners() override;
  Ref<QVDViewTemplate> viewTemplateFor(const Object& record) override;

 protected:
  void open(const Object& record) override;

 private:
  bool lacksPartners() const;
  Ref<QVDViewTemplate> channel_;
  bool asksForPartners_ = false;
};
