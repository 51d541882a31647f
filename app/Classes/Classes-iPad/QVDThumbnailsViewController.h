// Shows films as thumbnails, twelve per page, below a heading. A tap opens a film.
#pragma once
#include "app/Classes/Framework/QVDGridTableViewController.h"

class QVDGridFollowingViewController;

class QVDThumbnailsViewController : public QVDGridTableViewController {
  OBJECT(QVDThumbnailsViewController, QVDGridTableViewController)
  void init() override { super::init(); }
  void init(const String& title, const FeedSourceCreationBlock& films);

  void setupGrid() override;
  void setupSlider() override;
  void viewDidLoad() override;
  void viewDidLayoutSubviews() override;
  Ref<QVDViewTemplate> viewTemplateFor(const Object& record) override;

 protected:
  virtual Ref<UIView> newHeader();
  virtual void openRecord(const Object& record);
  // Returns a template for thumbnails of this style. `fill` sets the contents of a thumbnail's item for a record.
  using Fill = std::function<void(const Ref<UIView>& item, const Object& record)>;
  Ref<QVDViewTemplate> newThumbnailTemplate(const char* style, const Class& kind, const Fill& fill);
  Ref<UIView> header() const { return header_; }

 private:
  Ref<UIView> header_;
  Ref<QVDViewTemplate> film_;
  Ref<QVDGridFollowingViewController> slider_;
};
