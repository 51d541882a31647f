// The channels of the catalogue, and below them the partners whose films it offers.
#pragma once
#include "app/Classes/Classes-iPhone/QVDiPhoneFeedViewController.h"

class QVDiPhoneChannelsViewController : public QVDiPhoneFeedViewController {
  OBJECT(QVDiPhoneChannelsViewController, QVDiPhoneFeedViewController)
  void postInit() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 protected:
  Ref<QWFeedSource> newSource() override;
  Ref<QVDDocumentController> objectsOf(const Ref<QWFeedSource>& source) override;
  Count count() const override { return {"1 channel", "channels"}; }

 private:
  void askForMissingPartners();
};
