// Shows the records of a feed source as rows on a phone. If there are none, a message is shown instead.
#pragma once
#include "app/Classes/Framework/QVDFeedTableViewController.h"

class QVDiPhoneFeedViewController : public QVDFeedTableViewController {
  OBJECT(QVDiPhoneFeedViewController, QVDFeedTableViewController)
  void postInit() override;
  void dealloc() override;
  void viewDidLoad() override;
  void feedHasChanged() override;

 protected:
  virtual Ref<QWFeedSource> newSource() { return {}; }  // null: the source is set later
  virtual MutableDictionary rowClasses() const;         // maps classes of records to classes of rows
  // Texts for the number of records at the end of the list, like "1 film" and "films".
  struct CountTexts {
    const char *one, *many;
  };
  virtual CountTexts countTexts() const { return {"1 film", "films"}; }

 private:
  void refreshIfOutOfDate();
  Dictionary rowStyles() const;
  Ref<UIView> placeholder_;  // shown while the list is empty
};

// Shows the films of a channel or a partner.
class QVDiPhoneChannelFeedViewController : public QVDiPhoneFeedViewController {
  OBJECT(QVDiPhoneChannelFeedViewController, QVDiPhoneFeedViewController)
  void init(const Object& channelOrPartner);
  void viewDidLoad() override;

 protected:
  Ref<QWFeedSource> newSource() override;

 private:
  void updateTitle(const Array& channels);
  Object item_;
};
