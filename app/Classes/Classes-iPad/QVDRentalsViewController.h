// The films that the member has rented, with the time that is left. Guests log in first.
#pragma once
#include "app/Classes/Records/QVDMovie.h"
#include "platform/UIKit/Lists/UICollectionViewController.h"
#include "platform/UIKit/Views/UILabel.h"

class QVDRentalsViewController : public UICollectionViewController {
  OBJECT(QVDRentalsViewController, UICollectionViewController)
  PROPERTY(Array, rentals, setRentals)  // as the catalogue describes them; nothing before the first answer
  PROPERTY(bool, popView, setPopView)   // this screen has asked the viewer to log in

  // The header lies over the cards, and lets touches through to them.
  PROPERTY(Weak<UIView>, headerView, setHeaderView)
  PROPERTY(Weak<UILabel>, titleLabel, setTitleLabel)
  PROPERTY(Weak<UILabel>, subtitleLabel, setSubtitleLabel)

  CGSize rentalCellSize() const;
  void showReceipts();  // a page of the site
  void dismissMe();
  // Opens the page of a film that was tapped. The description is the catalogue's.
  virtual void showFilm(const Ref<QVDMovie>& film, const Dictionary& description);

  void loadView() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidLayoutSubviews() override;
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void didRotateFromInterfaceOrientation(UIInterfaceOrientation from) override;
  UIStatusBarStyle preferredStatusBarStyle() const override { return UIStatusBarStyleLightContent; }

  int64_t numberOfSectionsInCollectionView(CollectionView) override { return rentals() ? 1 : 0; }
  int64_t collectionViewNumberOfItemsInSection(CollectionView view, int64_t section) override;
  Ref<UICollectionViewCell> collectionViewCellForItemAtIndexPath(CollectionView view, const IndexPath& path) override;
  void collectionViewDidSelectItemAtIndexPath(CollectionView view, const IndexPath& path) override;
  CGSize collectionViewLayoutSizeForItemAtIndexPath(CollectionView view, Layout layout, const IndexPath& path) override;
  UIEdgeInsets collectionViewLayoutInsetForSectionAtIndex(CollectionView view, Layout layout, int64_t section) override;
  CGFloat collectionViewLayoutMinimumLineSpacingForSectionAtIndex(CollectionView, Layout, int64_t) override;
  CGFloat collectionViewLayoutMinimumInteritemSpacingForSectionAtIndex(CollectionView, Layout, int64_t) override;

  void memberRentalsUpdated(const Object& notification);
  void labelTapped(const Object& gesture);
  OPERATION("memberRentalsUpdated:", memberRentalsUpdated)
  OPERATION("labelTapped:", labelTapped)

 protected:
  void dealloc() override;

 private:
  void addBackground();
  void setTexts();
  void updateCards();
  void updatePlaceholder();
  void setOpeningFilm(const String& film);
  void fetchAndOpenFilm(const String& film);
  bool hasCards() const { return rentals() && rentals()->count(); }
  void scrollToMiddleCardOnce();
  void scrollCardToMiddle(int64_t card, bool animated);
  int64_t cardInMiddle();
  void requireLogin();
  void leaveScreen();

  int tapCount_ = 0;    // on cards; only the film of the last one opens
  String openingFilm_;  // that film, while the catalogue is asked for it
  enum { Awaited, HasCome, HasFailed } answer_ = Awaited;
  Ref<UIView> placeholder_;  // while there are no cards
  bool hasScrolledToMiddle_ = false;
  int64_t middleCard_ = 0;       // in the middle before the last turn, and again after the next
  CGFloat rotatedOffset_ = NAN;  // unless the viewer has scrolled from there
};
