// Shows the films that the member has rented, with the remaining time. Guests are asked to log in first.
#pragma once
#include <cmath>

#include "app/Classes/Records/QVDMovie.h"
#include "platform/UIKit/Lists/UICollectionViewController.h"
#include "platform/UIKit/Views/UILabel.h"

class QVDRentalsViewController : public UICollectionViewController {
  OBJECT(QVDRentalsViewController, UICollectionViewController)
  PROPERTY(Array, rentals, setRentals)  // from the catalogue's response; null before the first one
  PROPERTY(bool, popView, setPopView)   // the login screen was presented from here

  // The header lies above the cards, but doesn't receive the touches that are meant for them.
  PROPERTY(Weak<UIView>, headerView, setHeaderView)
  PROPERTY(Weak<UILabel>, titleLabel, setTitleLabel)
  PROPERTY(Weak<UILabel>, subtitleLabel, setSubtitleLabel)

  CGSize rentalCellSize() const;
  void showReceipts();  // opens a page of the site
  void dismissMe();
  // Opens the page of the film that was tapped. `description` is the catalogue's response for it, or null for a
  // downloaded film.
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
  void setLocalizedTexts();
  void updateCards();
  void updatePlaceholder();
  void setFilmBeingOpened(const String& film);
  void fetchAndOpenFilm(const String& film);
  bool hasCards() const { return rentals() && rentals()->count(); }
  void scrollToMiddleCardOnce();
  void scrollCardToMiddle(int64_t card, bool animated);
  int64_t cardInMiddle();
  void requireLogin();
  void leaveScreen();

  int tapCount_ = 0;        // increased by each tap on a card and on leaving, so an earlier film no longer opens
  String filmBeingOpened_;  // the film that is being fetched before it opens
  enum { NotLoaded, Loaded, Failed } loadState_ = NotLoaded;
  Ref<UIView> placeholder_;  // shown while there are no cards
  bool hasScrolledToMiddle_ = false;
  int64_t middleCard_ = 0;       // the card that stays in the middle during a rotation
  CGFloat rotatedOffset_ = NAN;  // scroll position after the last rotation
};
