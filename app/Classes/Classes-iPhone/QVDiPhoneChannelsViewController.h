// Shows the catalogue's channels, followed by a section with the partners.
#pragma once
#include "app/Classes/Classes-iPhone/QVDiPhoneFeedViewController.h"
#include "app/Classes/Framework/GrowingPause.h"

class QVDiPhoneChannelsViewController : public QVDiPhoneFeedViewController {
  OBJECT(QVDiPhoneChannelsViewController, QVDiPhoneFeedViewController)
  void postInit() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void partnersDidFail() override;
  void fetchMissingPartners();
  OPERATION("fetchMissingPartners", fetchMissingPartners)

 protected:
  Ref<QWFeedSource> newSource() override;
  Ref<QVDDocumentController> newObjectController(const Ref<QWFeedSource>& source) override;
  CountTexts countTexts() const override { return {"1 channel", "channels"}; }

 private:
  GrowingPause retryDelay_;  // delays between attempts to fetch the partners
};
