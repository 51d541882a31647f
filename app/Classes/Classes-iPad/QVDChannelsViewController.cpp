#include "app/Classes/Classes-iPad/QVDChannelsViewController.h"

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Films/QVDChannelView.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
#include "app/Classes/Records/QVDChannel.h"
#include "app/Classes/Records/QVDPartner.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QVDChannelsViewController)
IMPLEMENT(QVDChannelViewController)

using Channels = QVDChannelsViewController;

static constexpr char listKey[] = "channels and partners";  // contains spaces, so it isn't the name of a channel

namespace {

// Fetches the complete list of channels with WebDataSingleton, so this source has only one page.
class ChannelSource : public QWWebSource {
  OBJECT(ChannelSource, QWWebSource)
  bool fetchRange(NSRange range) override {
    if (isFetching() || !hasMore()) return false;
    setRange(range);
    setIsFetching(true);
    auto activeSource = [weak = Weak<ChannelSource>(this), fetch = numberOfFetches()] {
      auto source = weak.get();
      return source && source->isFetching() && source->numberOfFetches() == fetch ? source : nullptr;
    };
    WebDataSingleton::getChannelsWithCompletion(
        [activeSource](auto& answer) {
          auto source = activeSource();
          if (!source) return;
          source->didReceiveValue(recordsFrom<QVDChannel>(valueAt(answer, {"data"})));
          source->setHasMore(false);
        },
        [activeSource](auto& error) {
          if (auto source = activeSource()) source->didFailWithError(error);
        });
    return true;
  }
};
IMPLEMENT(ChannelSource)

}  // namespace

void Channels::setupGrid() {
  super::setupGrid();
  setTitle(QWLocalizedStringWithString("Channels"));
  setFeedSourceCreationBlock([] {
    auto document = QVDDocument::sharedDocument();
    Ref<QWFeedSource> source = feedSourceWithDocumentForKey<ChannelSource>(document, listKey);
    document->setDataSourceForKey(source, listKey);
    return source;
  });
}
void Channels::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(ShowPartners, self());
}

// ---- partners

void Channels::fetchItemsIfNeeded() {
  super::fetchItemsIfNeeded();
  showPartners();
}
bool Channels::lacksPartners() const {
  auto records = items(dataSource());
  return records->count() && !is<QVDPartner>(records->lastObject());
}
void Channels::showPartners() {
  if (isFetchingPartners_ || !dataSource() || !lacksPartners()) return;
  isFetchingPartners_ = true;
  auto finishFetch = [weak = Weak<Channels>(this), source = dataSource()] {
    auto self = weak.get();
    if (self) self->isFetchingPartners_ = false;
    return self && self->dataSource() == source && self->lacksPartners() ? self : nullptr;
  };
  WebDataSingleton::getPartnersWithCompletion(
      [finishFetch](auto& answer) {
        auto partners = recordsFrom<QVDPartner>(valueAt(answer, {"data"}));
        if (finishFetch()) QVDDocument::sharedDocument()->addObjectsForKey(partners, listKey);
      },
      [finishFetch](auto& error) {
        if (auto self = finishFetch()) as<QWWebSource>(self->dataSource())->didFailWithError(error);
      });
}

// ---- opening a channel or partner

Ref<QVDViewTemplate> Channels::viewTemplateFor(const Object&) {
  if (!channel_)
    channel_ = newThumbnailTemplate("Channel", QVDChannelView::theClass(),
                                    [](auto& item, auto& record) { as<QVDChannelView>(item)->setItem(record); });
  return channel_;
}
void Channels::openRecord(const Object& record) {
  navigationController()->pushViewControllerAnimated(make<QVDChannelViewController>(record), true);
}

// ---- the films of a channel or partner

void QVDChannelViewController::init(const Object& record) {
  channel_ = record;
  auto partner = as<QVDPartner>(record);
  auto channel = as<QVDChannel>(record);
  if (partner)
    super::init(partner->name(),
                [slug = partner->slug()] { return QVDWebService::sourceForPartnerMoviesWithFilmCount(slug, 0); });
  else
    super::init(channel->title(), [slug = channel->slug()] { return QVDWebService::sourceForMovies(slug); });
}
Ref<UIView> QVDChannelViewController::newHeader() {
  if (!is<QVDPartner>(channel_)) return super::newHeader();
  auto header = inflatePartFromStyleWithId<QVDChannelView>("PartnerHeader");
  header->setItem(channel_);
  return header;
}
void QVDChannelViewController::viewDidLoad() {
  super::viewDidLoad();
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  bindWithBlock(QVDDocument::sharedDocument()->objects(), listKey,
                [this](auto& channels) { updateTitle(as<NSArray>(channels)); });
  // The screen with the list is hidden, so it would only fetch the new list later.
  bindNotificationNameWithBlock(QVDMoviesLanguageDidChangeNotification, [](auto&) {
    if (auto source = QVDDocument::sharedDocument()->dataSourceForKey(listKey)) fetchNextItems(source, 1);
  });
}
// Called when the list of channels changes. The language may have changed meanwhile, so the title comes from the
// channel's new record. A partner's name is the same in all languages.
void QVDChannelViewController::updateTitle(const Array& channels) {
  auto index = channels && is<QVDChannel>(channel_) ? channels->indexOfObject(channel_) : NSNotFound;
  if (index == NSNotFound) return;
  setTitle(as<QVDChannel>(channels[index])->title());
  requiredViewWithName<UILabel>(header(), "heading")->setText(title());
}
