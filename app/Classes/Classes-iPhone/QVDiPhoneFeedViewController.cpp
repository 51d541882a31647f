#include "app/Classes/Classes-iPhone/QVDiPhoneFeedViewController.h"

#include "app/Classes/Classes-iPhone/QVDiPhoneViewCellController.h"
#include "app/Classes/Framework/QVDFeedSourceViewCellController.h"
#include "app/Classes/Framework/QVDPlaceholder.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
#include "app/Classes/Records/QVDChannel.h"
#include "app/Classes/Records/QVDMovie.h"
#include "app/Classes/Records/QVDPartner.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"

IMPLEMENT(QVDiPhoneFeedViewController)
IMPLEMENT(QVDiPhoneChannelFeedViewController)

using List = QVDiPhoneFeedViewController;
using Films = QVDiPhoneChannelFeedViewController;

void List::postInit() {
  super::postInit();
  setNumberOfObjectsToprefetch(7);
  setEmptyMessage(QWLocalizedStringWithString("No films"));
}
void List::dealloc() {
  clearBindingsContext(this);
  super::dealloc();
}

MutableDictionary List::rowClasses() const {
  auto &film = QVDiPhoneMovieViewCellController::theClass(), &channel = QVDiPhoneChannelViewCellController::theClass();
  return rowsFor(
      {{&QVDMovie::theClass(), &film}, {&QVDChannel::theClass(), &channel}, {&QVDPartner::theClass(), &channel}});
}
Dictionary List::rowStyles() const {
  auto last = make<QVDFeedSourceViewCellControllerStyle>();
  last->setNoItemsMessage("");  // the message behind the list is enough
  last->setOneItemMessage(QWLocalizedStringWithString(countTexts().one));
  last->setManyItemsMessage(countTexts().many);
  last->setTextColor(UIColor::colorWithWhiteAlpha(1, 0.6));
  last->setIndicatorStyle(UIActivityIndicatorViewStyleWhite);
  auto styles = make<NSMutableDictionary>();
  styles->setObjectForKey(last, &QVDFeedSourceViewCellController::theClass());
  return styles;
}

void List::viewDidLoad() {
  super::viewDidLoad();
  tableView()->setSeparatorStyle(UITableViewCellSeparatorStyleNone);
  auto background = make<UIView>(view()->bounds());
  background->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  setBackgroundView(background);
  setQvdControllerFactory(QVDObjectViewControllerFactory::factoryWithMappingsWithStyles(rowClasses(), rowStyles()));
  if (auto source = newSource()) setFeedSource(source);
  QWBindingsContext context(this);
  bindNotificationNameWithBlock(kApplicationBecameActiveNotification, [this](auto&) { refreshIfOutOfDate(); });
}
// Shows a spinner or message behind an empty list. In a list without pages, the last row already has a spinner.
void List::feedHasChanged() {
  bool isLoading = feedSource() && awaitsItems(*feedSource()) && !hasNoResponse(*feedSource());
  bool hasSpinnerRow = isLoading && !tableView()->pagingEnabled();
  replacePlaceholder(placeholder_, hasSpinnerRow ? nullptr : placeholderFor(feedSource(), emptyMessage(), placeholder_),
                     backgroundView());
}
// Empties a list that is out of date, so that it is fetched again.
void List::refreshIfOutOfDate() {
  if (!feedSource() || feedSource()->isFetching() || !isOutOfDate(*feedSource())) return;
  saveFeedStart(*feedSource());
  beginListAnew(*feedDocument(*feedSource()), objectsKey(*feedSource()));
}

// ---- a channel or a partner

void Films::init(const Object& channelOrPartner) {
  super::init();
  item_ = channelOrPartner;
}
void Films::viewDidLoad() {
  super::viewDidLoad();
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  bindExecuteBlockImmediatlyWithBlock(QVDDocument::sharedDocument()->objects(), "channel", true,
                                      [this](auto& channels) { updateTitle(as<NSArray>(channels)); });
}
// Called when the list of channels changes. The language may have changed meanwhile, so the title comes from the
// channel's new record.
void Films::updateTitle(const Array& channels) {
  if (auto partner = as<QVDPartner>(item_)) return setTitle(partner->name());
  auto slug = as<QVDChannel>(item_)->slug();
  for (auto& each : channels ? channels : make<NSArray>())
    if (auto listed = as<QVDChannel>(each); equal(listed->slug(), slug)) item_ = listed;
  setTitle(as<QVDChannel>(item_)->title());
}
Ref<QWFeedSource> Films::newSource() {
  if (auto partner = as<QVDPartner>(item_))
    return QVDWebService::sourceForPartnerMoviesWithFilmCount(partner->slug(), 0);
  return QVDWebService::sourceForMovies(as<QVDChannel>(item_)->name());
}
