// A table that shows one of the document's lists and fetches more of it while the viewer scrolls. The last row shows a
// spinner while items are loading, otherwise the number of items.
//
//   auto rows = rowsFor({{&QVDMovie::theClass(), &QVDMovieRow::theClass()}});
//   auto films = make<QVDFeedTableViewController>(QVDWebService::sourceForMovies("new"), rows, styles);
#pragma once
#include "app/Classes/Framework/QVDFeedFetcher.h"
#include "app/Classes/Framework/QVDObjectTableViewController.h"

class QVDDocumentController;

class QVDFeedTableViewController : public QVDObjectTableViewController, public QVDFeedScreen {
  OBJECT(QVDFeedTableViewController, QVDObjectTableViewController)
  void init(const Ref<QWFeedSource>& source, const MutableDictionary& mappings, const Dictionary& styles);
  void setFeedSourceMappingsStyles(const Ref<QWFeedSource>& source, const MutableDictionary& mappings,
                                   const Dictionary& styles);
  void dealloc() override;

  // Replaced automatically if the document gets another source for the same list. Without a source, the table is empty.
  ACCESSORS(Ref<QWFeedSource>, feedSource, setFeedSource)
  PROPERTY(String, emptyMessage, setEmptyMessage)  // for subclasses that show one

  void viewWillAppear(bool animated) override;

  bool isShown() const override { return isViewDisplayed(); }
  void fetchItemsIfNeeded() override;
  void feedHasChanged() override {}  // the last row updates itself
  void replaceSource(const Ref<QWFeedSource>& source) override;

 protected:
  virtual Ref<QVDDocumentController> newObjectController(
      const Ref<QWFeedSource>& source);  // subclasses may add sections

 private:
  Ref<QWFeedSource> feedSource_;
  Ref<QVDFeedFetcher> feedFetcher_;
};
