#include "app/Classes/Classes-iPhone/QVDiPhoneChannelsViewController.h"

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Framework/QVDDocumentController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Library/QVDWebService.h"
#include "app/Classes/Records/QVDPartner.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QVDiPhoneChannelsViewController)

using Channels = QVDiPhoneChannelsViewController;

namespace {

// Provides the document's list of channels, and a second section with the partners once they have been fetched.
class ChannelsAndPartners : public QVDDocumentController {
  OBJECT(ChannelsAndPartners, QVDDocumentController)
  int64_t numberOfSections() const override { return 1 + (partners().count() > 0); }
  int64_t numberOfObjectsForSection(int64_t section) const override {
    return section ? int64_t(partners().count()) : super::numberOfObjectsForSection(section);
  }
  Object objectAtIndexPath(const IndexPath& path) const override {
    if (!path || !path->section()) return super::objectAtIndexPath(path);
    return uint64_t(path->row()) < partners().count() ? partners().objectAtIndex(uint64_t(path->row())) : nullptr;
  }
  Ref<UIView> headerViewForSection(int64_t section) const override {
    if (!section) return {};
    auto header = inflatePartFromStyleWithId("ListTitle");
    header->setFrame(CGRectMake(0, 0, 320, 52));
    requiredViewWithName<UILabel>(header, "title")->setText(QWLocalizedStringWithString("Partners"));
    return header;
  }
  void fetchRangeForSection(NSRange range, int64_t section) override {
    if (!section) super::fetchRangeForSection(range, section);  // the partners aren't fetched in parts
  }
  Weak<Channels> table;

 private:
  const NSArray& partners() const {
    auto known = table.get() ? table.get()->partnersDataSource() : nullptr;
    if (known != answer_) {
      answer_ = known;
      records_ = recordsFrom<QVDPartner>(known);
    }
    return *records_;
  }
  mutable Ref<NSMutableArray> answer_;
  mutable Array records_ = make<NSArray>();
};
IMPLEMENT(ChannelsAndPartners)

}  // namespace

void Channels::postInit() {
  super::postInit();
  setEmptyMessage(QWLocalizedStringWithString("No channels"));
}
Ref<QWFeedSource> Channels::newSource() { return QVDWebService::sourceForChannels(); }
Ref<QVDDocumentController> Channels::newObjectController(const Ref<QWFeedSource>& source) {
  auto objects = make<ChannelsAndPartners>(feedDocument(*source), objectsKey(*source));
  objects->table = this;
  return objects;
}

// ---- partners

void Channels::viewDidLoad() {
  super::viewDidLoad();
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  bindNotificationNameWithBlock(QVDMoviesLanguageDidChangeNotification, [this](auto&) { addPartners(); });
  for (auto name : {kNetworkReachabilityChangedNotification, UIApplicationWillEnterForegroundNotification})
    bindNotificationNameWithBlock(name, [this](auto&) {
      retryDelay_.reset();
      fetchMissingPartners();
    });
}
void Channels::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  retryDelay_.reset();
  fetchMissingPartners();
}
void Channels::fetchMissingPartners() {
  if (isViewDisplayed() && !partnersDataSource() && ZUVOdeDelegateMessageHandler::isOnline()) addPartners();
}
void Channels::partnersDidFail() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "fetchMissingPartners", nullptr);
  performSelectorWithObjectAfterDelay(self(), "fetchMissingPartners", nullptr, retryDelay_.nextDelay());
}
