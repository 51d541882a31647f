// The phone's lists: whatever a source brings, in rows below one another. Behind an empty one stands a message.
#pragma once
#include "app/Classes/Framework/QVDFeedTableViewController.h"

class QVDiPhoneFeedViewController : public QVDFeedTableViewController {
  OBJECT(QVDiPhoneFeedViewController, QVDFeedTableViewController)
  void postInit() override;
  void dealloc() override;
  void viewDidLoad() override;
  void feedHasChanged() override;

 protected:
  virtual Ref<QWFeedSource> newSource() { return {}; }  // none: the list begins with one that is set later
  virtual MutableDictionary rowClasses() const;         // as factories take them
  // Of how many there are, at the end of the list: "1 film", "films".
  struct CountTexts {
    const char *one, *many;
  };
  virtual CountTexts countTexts() const { return {"1 film", "films"}; }

 private:
  void refreshIfOutOfDate();
  Dictionary styles() const;
  Ref<UIView> placeholder_;  // while there is nothing else
};

// The films of a channel or a partner.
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
