// A table that shows a list of the document and the source that fills it: more comes as the viewer goes on, and the
// last row says what is on its way, or how much there is.
//
//   auto films = make<QVDFeedTableViewController>(QVDWebService::sourceForMovies("new"),
//                                                 rowsFor({{&QVDMovie::theClass(), &QVDMovieRow::theClass()}}),
//                                                 styles);
#pragma once
#include "app/Classes/Framework/QVDFeedFollower.h"
#include "app/Classes/Framework/QVDObjectTableViewController.h"

class QVDDocumentController;

class QVDFeedTableViewController : public QVDObjectTableViewController, public QVDFeedScreen {
  OBJECT(QVDFeedTableViewController, QVDObjectTableViewController)
  void init(const Ref<QWFeedSource>& source, const MutableDictionary& mappings, const Dictionary& styles);
  void setFeedSourceMappingsStyles(const Ref<QWFeedSource>& source, const MutableDictionary& mappings,
                                   const Dictionary& styles);
  void dealloc() override;

  // Also another one that the document has for its list since. Without one the table is empty.
  ACCESSORS(Ref<QWFeedSource>, feedSource, setFeedSource)
  PROPERTY(String, emptyMessage, setEmptyMessage)  // for screens that show one

  void viewWillAppear(bool animated) override;

  bool isShown() const override { return isViewDisplayed(); }
  void fetchItemsIfNeeded() override;
  void feedHasChanged() override {}  // its row sees to that
  void replaceSource(const Ref<QWFeedSource>& source) override;

 protected:
  virtual Ref<QVDDocumentController> newObjectController(
      const Ref<QWFeedSource>& source);  // its list, unless there is more

 private:
  Ref<QWFeedSource> feedSource_;
  Ref<QVDFeedFollower> feedFollower_;
};
