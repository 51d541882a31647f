// Shows one of the document's lists as pages of equal cells, side by side. The grid fetches the records of the current
// page and of the next ones, and remembers its page while it is hidden.
//
//   class QVDNewFilmsViewController : public QVDGridTableViewController {
//     void setupGrid() override {
//       setGridSize({4, 3});
//       setFeedSourceCreationBlock([] { return QVDWebService::sourceForMovies("new"); });
//     }
//     Ref<QVDViewTemplate> viewTemplateFor(const Object&) override { return film_; }
//   };
#pragma once
#include "app/Classes/Framework/QVDFeedFetcher.h"
#include "app/Classes/Framework/QVDGridCellController.h"
#include "app/Classes/Framework/QVDModelObserver.h"
#include "app/Classes/Framework/QVDSignal.h"

class QVDGridPageViewController;

class QVDGridTableViewController : public QVDManagedTableViewController,
                                   public QVDGridCellControllerDelegate,
                                   public QVDFeedScreen {
  OBJECT(QVDGridTableViewController, QVDManagedTableViewController)
  void dealloc() override;

  // ---- for subclasses. setupGrid is called first, before the source and the cells are created.

  virtual void setupGrid() {}
  Ref<QVDViewTemplate> viewTemplateFor(const Object& record) override;
  virtual void initializeModelObserver();  // called by setDataSource; overrides may replace the observer's blocks
  virtual void setupSlider();
  virtual void showPartners() {}

  PROPERTY(CGSize, gridSize, setGridSize)  // columns and rows of a page
  void changeGridSize(CGSize size);        // keeps the first record of the page visible
  PROPERTY(int32_t, extraEmptyRow, setExtraEmptyRow)
  PROPERTY(int32_t, numberOfPagesToPrefetch, setNumberOfPagesToPrefetch)
  using FeedSourceCreationBlock = std::function<Ref<QWFeedSource>()>;
  PROPERTY(FeedSourceCreationBlock, feedSourceCreationBlock, setFeedSourceCreationBlock)
  PROPERTY(bool, isLanguageDependent, setIsLanguageDependent)  // creates a new source when the language changes
  PROPERTY(bool, editable, setEditable)                        // adds an edit button and animates changes
  PROPERTY(String, emptyContentMessage, setEmptyContentMessage)

  // ---- records

  ACCESSORS(Ref<QWFeedSource>, dataSource, setDataSource)
  PROPERTY(Ref<QVDModelObserver>, modelObserver, setModelObserver)
  void fetchMoreItems();
  void recreateDataSource();
  void refreshDataSource();  // fetches the whole list again

  // ---- pages

  int64_t pageCount() const;
  int64_t currentPage() const override;
  int64_t pageIndexForModelIndex(int64_t index) const;
  IndexPath controllerIndexForModelIndex(int64_t index) const;  // its columns are counted across all pages
  void scrollToPageAnimated(int64_t page, bool animated);
  void scrollToModelObjectAtIndexAnimated(int64_t index, bool animated);
  void notifyPageChange();
  PROPERTY(Ref<QVDSignal>, onSelectedPageChange, setOnSelectedPageChange)  // both signals send a number
  PROPERTY(Ref<QVDSignal>, onPageCountChange, setOnPageCountChange)
  void registerOnSelectedPageChangeSelector(const Object& target, Selector selector);
  void unregisterOnSelectedPageChangeSelector(const Object& target, Selector selector);
  void registerOnPageCountChangeSelector(const Object& target, Selector selector);
  void unregisterOnPageCountChangeSelector(const Object& target, Selector selector);
  PROPERTY(Ref<QVDGridPageViewController>, sliderView, setSliderView)

  // ---- appearance

  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)  // behind the cells; contains the spinner or message
  void updatePlaceholderView();
  void setPlaceholderView(const Ref<UIView>& view);
  PROPERTY(Ref<UIBarButtonItem>, editButton, setEditButton)
  PROPERTY(Ref<UIBarButtonItem>, doneButton, setDoneButton)
  void edit(const Object& sender);
  OPERATION("edit:", edit)
  OPERATION("ShowPartners", showPartners)

  CGSize sizeOfSingleView() const;
  CGPoint positionOfSingleViewForModelAtIndex(int64_t index) const;
  Ref<UIView> singleViewForModelAtIndex(int64_t index) const;
  Ref<UIImage> singleViewSnapshotForModelAtIndexModel(int64_t index, const Object& model);
  void setModelObjectInSubControllerAtIndex(const Object& object, int64_t index);
  Ref<QVDGridCellController> createGridController();
  void adjustGridControllerCountToFitModelAndPaging();

  // ---- the screen

  void setup() override;
  void viewDidLoad() override;
  void viewDidUnload() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidLayoutSubviews() override;
  bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) const override;
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void scrollViewWillBeginDragging(ScrollView) override;
  void scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView table, CGPoint, CGPoint& target) override;
  void scrollViewDidScroll(ScrollView) override {}
  void scrollViewDidScrollToTop(ScrollView) override { notifyPageChange(); }
  void scrollViewDidEndDraggingWillDecelerate(ScrollView, bool) override {}
  void scrollViewDidEndDecelerating(ScrollView table) override;
  void scrollViewDidEndScrollingAnimation(ScrollView table) override;

  bool isShown() const override { return isViewDisplayed(); }
  void fetchItemsIfNeeded() override { fetchMoreItems(); }
  void feedHasChanged() override { updatePlaceholderView(); }
  void replaceSource(const Ref<QWFeedSource>& source) override;

 private:
  Object bindingsContext() const;
  void bindNotifications();
  void refreshAfterTabChange(const Object& notification);
  void refreshIfOutOfDate();
  int64_t recordsPerPage() const { return int64_t(gridSize().width * gridSize().height); }
  uint64_t columnCount() const;
  void fetchItemsFromPage(int64_t page);
  int64_t nearestExistingPage(int64_t page) const;
  String pageKey() const;
  int64_t storedPage() const;
  void storePage(int64_t page);
  void updateSelectedPage(int64_t page);
  void removeColumnsFrom(uint64_t first, bool animated);
  void updateColumnWidth();
  void showAllRecords();
  void showEmptyGrid();
  void clearUnusedSlots();
  void finishChanges();

  // Animations of editable grids
  using Command = Ref<QVDModelObserverCommand>;
  void setAnimationBlocks();
  bool canAnimate() const;
  void clearOldSlot(QVDModelObserverCommand& command, int64_t index);
  bool isOnPage(int64_t index) const;
  Ref<UIView> newMovingView(const Command& command, int64_t index);
  void animateMovingView(const Command& command, const std::function<void(UIView&)>& changes);
  void animateToNewSlot(const Command& command);
  void animateInsertion(const Command& command);
  void animateRemoval(const Command& command);
  void animateMove(const Command& command);

  Ref<QWFeedSource> dataSource_;
  Ref<QVDFeedFetcher> feedFetcher_;
  Ref<UIView> backgroundView_, placeholder_;
  CGFloat columnWidth_ = 0;
  int64_t targetPage_ = 0;  // where the current scroll movement ends
  bool wasEmptied_ = false;
  bool isSetUp_ = false;  // the table has its section
};
