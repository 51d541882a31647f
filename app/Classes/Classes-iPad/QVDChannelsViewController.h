// Shows the catalogue's channels, followed by the partners. A tap on one shows its films.
#pragma once
#include "app/Classes/Classes-iPad/QVDThumbnailsViewController.h"

// Shows the films of a channel or a partner below its name. A partner's logo is shown next to the name.
class QVDChannelViewController : public QVDThumbnailsViewController {
  OBJECT(QVDChannelViewController, QVDThumbnailsViewController)
  void init(const Object& channel);  // a QVDChannel or a QVDPartner
  void viewDidLoad() override;

 protected:
  Ref<UIView> newHeader() override;

 private:
  void updateTitle(const Array& channels);
  Object channel_;
};

class QVDChannelsViewController : public QVDThumbnailsViewController {
  OBJECT(QVDChannelsViewController, QVDThumbnailsViewController)
  void setupGrid() override;
  void viewWillAppear(bool animated) override;
  void fetchItemsIfNeeded() override;
  void showPartners() override;
  Ref<QVDViewTemplate> viewTemplateFor(const Object& record) override;

 protected:
  void openRecord(const Object& record) override;

 private:
  bool lacksPartners() const;
  Ref<QVDViewTemplate> channel_;
  bool isFetchingPartners_ = false;
};
