#include "app/Classes/Classes-iPad/QVDRentalsViewController.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Account/QVDLoginViewController.h"
#include "app/Classes/Account/SettingsScreens.h"
#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Catalogue/WebViewController.h"
#include "app/Classes/Classes-iPad/QVDMovieViewController.h"
#include "app/Classes/Classes-iPad/QVDRentalCell.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Framework/QVDPlaceholder.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "app/Classes/Library/QVDDocument.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Mappings/QWMappingContext.h"
#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Text/NSAttributedString.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"
#include "platform/UIKit/Lists/UICollectionViewFlowLayout.h"
#include "platform/UIKit/Views/InterfaceFile.h"

namespace {

class RentalsHeader : public UIView {
  OBJECT(RentalsHeader, UIView)
  Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) override {
    auto hit = super::hitTestWithEvent(point, event);
    return hit.root() == this ? nullptr : hit;
  }
};
IMPLEMENT(RentalsHeader)

}  // namespace
IMPLEMENT(QVDRentalsViewController)

using Rentals = QVDRentalsViewController;

// The view is a collection view with a single row of cards, and a header.
[[maybe_unused]] static const bool file = registerInterfaceFile("QVDRentalsViewController", [](const Object& owner) {
  auto layout = make<UICollectionViewFlowLayout>();
  layout->setScrollDirection(UICollectionViewScrollDirectionHorizontal);
  auto header = inflatePartFromStyleWithId("RentalsHeader");
  for (auto name : {"titleLabel", "subtitleLabel"}) setRequiredViewWithName(owner, name, header, name);
  return arrayOf(make<UICollectionView>(UIScreen::mainScreen()->bounds(), layout), header);
});

static bool isUpright(UIInterfaceOrientation orientation) {
  return orientation <= UIInterfaceOrientationPortraitUpsideDown;
}

void Rentals::loadView() {
  auto views = loadInterfaceFile("QVDRentalsViewController", this);
  setView(as<UIView>(views[0]));
  setHeaderView(as<UIView>(views[1]));
  view()->addSubview(headerView());
}
void Rentals::viewDidLoad() {
  super::viewDidLoad();
  setEdgesForExtendedLayout(UIRectEdgeNone);
  collectionView()->registerMakerForCellWithReuseIdentifier(
      [] { return as<UICollectionViewCell>(loadInterfaceFile("QVDRentalCell", nullptr)->firstObject()); }, "Cell");
  addBackground();
  titleLabel()->setHidden(!isTablet());  // on a phone, the navigation bar shows the title
  subtitleLabel()->setTextAlignment(isTablet() ? NSTextAlignmentLeft : NSTextAlignmentCenter);
  subtitleLabel()->setUserInteractionEnabled(true);
  subtitleLabel()->addGestureRecognizer(make<UITapGestureRecognizer>(this, "labelTapped:"));
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "memberRentalsUpdated:", QVDMyRentalsUpdateNotification, nullptr);
  if (WebDataSingleton::sharedInstance()->myRentals()->count()) updateCards();
}
void Rentals::dealloc() {
  NSNotificationCenter::defaultCenter()->removeObserver(this);
  super::dealloc();
}
void Rentals::addBackground() {
  auto picture = make<UIImageView>(view()->bounds());
  picture->setImage(UIImage::imageNamed(isTablet() ? "ticket-bkg.png" : "ticket_bg@2x.png"));
  picture->setContentMode(UIViewContentModeBottomRight);
  picture->setBackgroundColor(UIColor::blackColor());
  if (isTablet()) picture->layer()->addSublayer(ZUVOdeearance::gradientLayer());
  collectionView()->setBackgroundView(picture);
}

// Called each time the screen appears, because the language may have changed.
void Rentals::setLocalizedTexts() {
  titleLabel()->setText(QWLocalizedStringWithString("kRentalsTitle"));
  if (!isTablet()) setTitle(QWLocalizedStringWithString("kRentalsTitle"));
  auto text = make<NSMutableAttributedString>();
  for (auto key : {"kRentalsSubtitle1", "kRentalsSubtitle2", "kRentalsSubtitle3"})
    text->appendAttributedString(make<NSAttributedString>(
        QWLocalizedStringWithString(key), dictionaryOf({{NSForegroundColorAttributeName, UIColor::whiteColor()}})));
  subtitleLabel()->setAttributedText(text);
}

// ---- appearing and disappearing

void Rentals::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (auto navigation = navigationController()) styleNavigationBar(*navigation, this);
  setLocalizedTexts();
  collectionView()->reloadData();  // updates the remaining times
  updatePlaceholder();
  headerView()->setBackgroundColor(UIColor::blackColor());
  bool shows = isTablet() || isUpright(interfaceOrientation());
  headerView()->setHidden(!shows);
  subtitleLabel()->setAlpha(shows);
}
void Rentals::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  WebDataSingleton::getMyRentalsWithCompletion([screen = Weak<Rentals>(this)](auto& answer) {
    if (auto self = answer ? screen.get() : nullptr) self->scrollToMiddleCardOnce();
  });
  UIView::animateWithDurationAnimations(0.5,
                                        [&] { headerView()->setBackgroundColor(UIColor::colorWithWhiteAlpha(0, 0)); });
  requireLogin();
}
void Rentals::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  ++tapCount_;
  setFilmBeingOpened(nullptr);
}

void Rentals::requireLogin() {
  bool hasAsked = popView();
  setPopView(false);
  if (CatalogueSite::memberToken()) return;
  if (hasAsked) return leaveScreen();
  setPopView(true);
  QVDLoginViewController::presentFrom(this, [] {});
}
void Rentals::leaveScreen() {
  auto navigation = navigationController();
  if (navigation && navigation->viewControllers()->count() > 1)
    navigation->popViewControllerAnimated(false);
  else if (auto tabs = tabBarController())
    tabs->setSelectedIndex(0);
}
void Rentals::dismissMe() {
  if (auto navigation = navigationController()) navigation->popViewControllerAnimated(true);
}

// ---- cards

static constexpr CGFloat gap = 20;

// The notification's object is null after a logout and after a failure. After a failure, the cards stay as they are.
void Rentals::memberRentalsUpdated(const Object& notification) {
  bool isLoaded = bool(as<NSNotification>(notification)->object()), isMember = bool(CatalogueSite::memberToken());
  loadState_ = isLoaded ? Loaded : isMember ? Failed : NotLoaded;
  if (loadState_ != Failed) updateCards();
  updatePlaceholder();
  if (hasAppeared() && !popView()) requireLogin();  // the session may have ended
}
// Keeps the order of the existing cards and adds new ones at the end.
void Rentals::updateCards() {
  auto others = make<NSMutableDictionary>();
  others->addEntriesFromDictionary(WebDataSingleton::sharedInstance()->myRentals());
  auto cards = make<NSMutableArray>();
  for (auto& rental : rentals() ? rentals() : make<NSArray>()) {
    auto film = nameFrom(valueAt(rental, {"film_slug"}));
    if (auto current = others[film]) cards->addObject(current);
    others->removeObjectForKey(film);
  }
  for (auto& other : *others) cards->addObject(other.value);
  if (!cards->count()) hasScrolledToMiddle_ = false;
  setRentals(cards);
  collectionView()->reloadData();
}
void Rentals::updatePlaceholder() {
  Ref<UIView> next;
  if (hasCards())
    next = nullptr;
  else if (loadState_ == NotLoaded)
    next = CatalogueSite::memberToken() ? loadingView() : nullptr;
  else
    next = messageLabelWithText(QWLocalizedStringWithString(loadState_ == Loaded ? "No rentals yet" : "kNoAnswer"));
  replacePlaceholder(placeholder_, next, collectionView()->backgroundView());
}
// Scrolls to the middle card when the first cards appear. Later, the viewer's scroll position is kept.
void Rentals::scrollToMiddleCardOnce() {
  if (!hasCards() || std::exchange(hasScrolledToMiddle_, true)) return;
  collectionView()->layoutIfNeeded();  // the new cards need a layout first
  scrollCardToMiddle(int64_t(rentals()->count() - 1) / 2, true);
}
void Rentals::scrollCardToMiddle(int64_t card, bool animated) {
  collectionView()->scrollToItemAtIndexPathAtScrollPositionAnimated(
      NSIndexPath::indexPathForRowInSection(card, 0), UICollectionViewScrollPositionCenteredHorizontally, animated);
}
int64_t Rentals::cardInMiddle() {
  auto view = collectionView();
  auto width = rentalCellSize().width;
  auto first = collectionViewLayoutInsetForSectionAtIndex(view, view->collectionViewLayout(), 0).left + width / 2;
  auto card = std::llround((CGRectGetMidX(view->bounds()) - first) / (width + gap));
  return std::clamp<int64_t>(card, 0, int64_t(rentals()->count()) - 1);
}

int64_t Rentals::collectionViewNumberOfItemsInSection(CollectionView, int64_t) { return int64_t(rentals()->count()); }
Ref<UICollectionViewCell> Rentals::collectionViewCellForItemAtIndexPath(CollectionView view, const IndexPath& path) {
  auto cell = view->dequeueReusableCellWithReuseIdentifierForIndexPath("Cell", path);
  auto rental = as<NSDictionary>(rentals()[size_t(path->item())]);
  as<QVDRentalCell>(cell)->configureCellWithRental(rental);
  as<QVDRentalCell>(cell)->showSpinnerForFilm(filmBeingOpened_);
  return cell;
}

CGSize Rentals::rentalCellSize() const {
  if (isTablet()) return {220, 370};
  auto size = collectionView()->frame().size;
  return isUpright(interfaceOrientation()) ? CGSize{0.35 * size.height, 0.6 * size.height} : CGSize{135, 235};
}
CGSize Rentals::collectionViewLayoutSizeForItemAtIndexPath(CollectionView, Layout, const IndexPath&) {
  return rentalCellSize();
}
// Centers the cards if they don't fill the width.
UIEdgeInsets Rentals::collectionViewLayoutInsetForSectionAtIndex(CollectionView view, Layout, int64_t) {
  auto count = CGFloat(rentals()->count());
  auto free = view->bounds().size.width - rentalCellSize().width * count - (count - 1) * gap;
  auto side = std::max(gap, free / 2);
  if (isTablet()) return {220, side, 0, gap};
  return isUpright(interfaceOrientation()) ? UIEdgeInsets{100, side, 0, gap} : UIEdgeInsets{15, side, 0, side};
}
CGFloat Rentals::collectionViewLayoutMinimumLineSpacingForSectionAtIndex(CollectionView, Layout, int64_t) {
  return gap;
}
CGFloat Rentals::collectionViewLayoutMinimumInteritemSpacingForSectionAtIndex(CollectionView, Layout, int64_t) {
  return gap;
}

// ---- rotation

void Rentals::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  headerView()->setFrame(view()->bounds());  // keeps the header in place while the cards scroll
}
void Rentals::willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  super::willRotateToInterfaceOrientationDuration(to, duration);
  if (hasCards() && collectionView()->contentOffset().x != rotatedOffset_) middleCard_ = cardInMiddle();
  if (isTablet()) return;
  UIView::animateWithDurationAnimations(duration, [&] {
    headerView()->setHidden(!isUpright(to));
    subtitleLabel()->setAlpha(isUpright(to));
  });
}
void Rentals::didRotateFromInterfaceOrientation(UIInterfaceOrientation from) {
  super::didRotateFromInterfaceOrientation(from);
  collectionView()->reloadData();
  collectionView()->layoutIfNeeded();
  if (hasCards()) scrollCardToMiddle(middleCard_, false);
  rotatedOffset_ = collectionView()->contentOffset().x;
}

// ---- opening a film

// Creates a film with all its details from the catalogue's response, so that its page can show them at once.
static Ref<QVDMovie> filmFrom(const Dictionary& description) {
  auto film = make<QVDMovie>(description);
  QWMappingContext::contextWithIdentifier("$QVDMovie")->mapValueToObjectError(description, film, nullptr);
  return film;
}
void Rentals::collectionViewDidSelectItemAtIndexPath(CollectionView view, const IndexPath& path) {
  view->deselectItemAtIndexPathAnimated(path, true);
  auto slug = nameFrom(valueAt(rentals()[size_t(path->item())], {"film_slug"}));
  auto rented = make<QVDMovie>(dictionaryOf({{"slug", slug}}));
  ++tapCount_;
  auto copy = QVDDocument::sharedDocument()->downloadedMovie(rented);
  setFilmBeingOpened(copy ? nullptr : slug);
  copy ? showFilm(copy, nullptr) : fetchAndOpenFilm(slug);
}
void Rentals::fetchAndOpenFilm(const String& slug) {
  auto finishFetch = [screen = Weak<Rentals>(this), tap = tapCount_] {
    auto self = screen.get();
    bool isLast = self && tap == self->tapCount_;
    if (isLast) self->setFilmBeingOpened(nullptr);
    return isLast ? self : nullptr;
  };
  auto open = [finishFetch](const Object& answer) {
    auto self = finishFetch();
    auto description = as<NSDictionary>(answer);
    auto film = self && description ? filmFrom(description) : nullptr;
    if (film && film->canBeOpened()) self->showFilm(film, description);
  };
  WebDataSingleton::getFilmWithSlugAndCompletionWithFailure(slug, open, [finishFetch](auto&) { finishFetch(); });
}
void Rentals::setFilmBeingOpened(const String& film) {
  filmBeingOpened_ = film;
  auto cells = collectionView()->visibleCells();
  for (auto& cell : cells) as<QVDRentalCell>(cell)->showSpinnerForFilm(film);
}
void Rentals::showFilm(const Ref<QVDMovie>& film, const Dictionary& description) {
  if (!isTablet()) return openFilm(film, this);
  auto page = QVDPartnerMovieViewController::controllerForDataSourceFocusOn(nullptr, film);
  page->setSelectedMovie(description);
  navigationController()->pushViewControllerAnimated(page, true);
}

void Rentals::labelTapped(const Object&) { showReceipts(); }
void Rentals::showReceipts() {
  if (!hasAppeared()) return;
  auto request = make<NSMutableURLRequest>(CatalogueSite::pageURL(&CatalogueLanguage::receipts));
  request->setValueForHTTPHeaderField(CatalogueSite::memberToken(), CatalogueSite::memberTokenHeader);
  auto page = make<WebViewController>();
  page->setRequest(request);
  navigationController()->presentViewControllerAnimatedCompletion(make<UINavigationController>(page), true, nullptr);
}
