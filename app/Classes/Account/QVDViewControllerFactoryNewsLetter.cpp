// The newsletter's screens: subscribing with an e-mail address, and a link to unsubscribe.
#include "app/Classes/Account/SettingsScreens.h"
#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/NSObject+QWValidation.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Properties/QWTableViewCellController+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"
#include "framework/Classes/UI/Public/Views/UIBarButtonItem+BlockBasedInterface.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

using Factory = QVDViewControllerFactory;
using Form = Factory::Form;
using Row = Ref<QWTableViewCellController>;

static Row textRow(const char* name, const char* key) {
  auto row = cellControllerWithTitleAction(QWLocalizedStringWithString(key), nullptr);
  row->setCellStyle(QWTableViewCellStyleSubtitle2);  // allows several lines
  row->setName(name);
  return row;
}

// ---- subscribing

namespace {
class SubscribeRow : public QWTableViewCellController {
  OBJECT(SubscribeRow, QWTableViewCellController)
  void setupCell(Cell cell) override {
    super::setupCell(cell);
    showBusyIn(cell);
  }
  void setBusy(bool busy) {
    busy_ = busy;
    if (auto cell = tableViewCell()) showBusyIn(cell);
  }

 private:
  void showBusyIn(Cell cell) { showBusy(spinner_, cell->contentView(), cell->textLabel(), busy_); }
  bool busy_ = false;
  Ref<UIActivityIndicatorView> spinner_ = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleGray);
};
IMPLEMENT(SubscribeRow)
}  // namespace

static void showInvalidAddress() {
  auto alert = make<QWAlertView>(QWLocalizedStringWithString("InvalidNewsLetterEmailTitle"),
                                 QWLocalizedStringWithString("InvalidNewsLetterEmailMessage"));
  alert->addButtonWithTitleAction(QWLocalizedStringWithString("Ok"), nullptr);
  alert->show();
}
static void showConfirmation(const Ref<UIViewController>& form) {
  auto navigation = form->navigationController();
  if (!navigation || navigation->topViewController() != form) return;  // the viewer has opened another screen
  auto page = Factory::viewControllerForNewsLetterSubscribeConfirmation();
  navigation->pushViewControllerAnimated(page, true);
  if (isTablet()) return;
  auto done = barButtonItemWithSystemItemBlock(UIBarButtonSystemItemDone, [] {
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(kSubscribeDone, nullptr);
  });
  done->setTitlePositionAdjustmentForBarMetrics({-10, 0}, UIBarMetricsDefault);
  page->setRightButton(done);
}
static void subscribe(const Row& row) {
  auto form = row->containerController();
  if (!form) return;
  form->view()->endEditing(true);  // commits text that is still being composed
  auto settings = sharedInstance<QVDUserDefaults>();
  settings->setNewsLetterEmail(trimmedAddress(settings->newsLetterEmail()));
  if (!validate(settings)->isValid()) return showInvalidAddress();
  auto busy = as<SubscribeRow>(row);
  busy->setBusy(true);
  auto completion = [=](const Ref<NSError>& error) {
    busy->setBusy(false);
    if (error) return;
    settings->setNewsLetterEnabled(true);
    showConfirmation(form);
  };
  QVDWebService::registerToNewsLetterUsingEmailCompletionBlock(settings->newsLetterEmail(), completion);
}

Form Factory::viewControllerForNewsLetterSubscribeConfirmation() {
  auto row =
      cellControllerWithTitleSubtitleAction(QWLocalizedStringWithString("kSubscribeConfirmationTitle"),
                                            QWLocalizedStringWithString("kSubscribeConfirmationSuntitle"), nullptr);
  row->setName("subscribeConfirmationCell");
  auto page = controllerWithName<QWFormTableViewController>("SubscribeConfirmation");
  page->addSections(arrayOf(QWFormSection::sectionWithCellControllers(arrayOf(row))));
  page->setViewDidAppearBlock([](auto& page, bool) {
    DispatchQueue::mainQueue()->async([page = Weak<QWViewController>(page)] {
      if (auto shown = page.get()) shown->setPreferredContentSize({320, 270});
    });
  });
  return page;
}

// ---- unsubscribing

static Ref<NSURL> pageToUnsubscribe() {
  auto& language = CatalogueLanguage::ofInterface();
  return NSURL::URLWithString(format("%@%s", CatalogueSite::plainAddress(language.code), language.unsubscription));
}

Form Factory::viewControllerForNewsLetterSettings() {
  auto subscribeRow = make<SubscribeRow>();
  subscribeRow->setName("SubscribeCell");
  subscribeRow->setText(QWLocalizedStringWithString("Register"));
  subscribeRow->setFlags(QWItemViewFlagSelectable);
  subscribeRow->setSelectionBlock(subscribe);
  auto page = pageToUnsubscribe();
  auto unsubscribeRow = cellControllerWithTitleAction(page->absoluteString(), [page](auto&) {
    sharedInstance<QVDUserDefaults>()->setNewsLetterEnabled(false);
    UIApplication::sharedApplication()->openURL(page);
  });
  unsubscribeRow->setCellStyle(QWTableViewCellStyleSubtitle2);
  unsubscribeRow->setName("unregisterWebSiteCell");

  auto form = controllerWithName<QWFormTableViewController>("NewsLetterSettings");
  form->setTitle(QWLocalizedStringWithString("NewsLetterTitle"));
  auto section = [](const Array& rows) { return QWFormSection::sectionWithCellControllers(rows); };
  form->addSections(
      arrayOf(section(arrayOf(textRow("NewsLetterHeader", "kNewsLetterHeader"),
                              cellControllerWithObjectKeyPath(sharedInstance<QVDUserDefaults>(), "newsLetterEmail"))),
              section(arrayOf(subscribeRow, textRow("SubscribeFooter", "kRegisterSmallPrints"))),
              section(arrayOf(textRow("unregisterHeaderCell", "kUnregisterTitle"), unsubscribeRow,
                              textRow("contactCell", "kNewsletterContact")))));
  form->setViewWillAppearBlock([](auto& form, bool) { form->setPreferredContentSize({320, 585}); });
  return form;
}
