#include "app/Classes/Account/QVDViewControllerFactory.h"

#include <algorithm>
#include <cfloat>

#include "app/Classes/Account/SettingsScreens.h"
#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/Properties/QWOptionPropertyCellController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"
#include "platform/CoreTelephony/CTTelephonyNetworkInfo.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/UIKit/Bars/UITabBarItem.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QVDViewControllerFactory)

using Factory = QVDViewControllerFactory;
using Form = Factory::Form;
using Row = Ref<QWTableViewCellController>;

// ---- shared by the screens of the settings

Ref<QWProperty> setting(const char* name) { return make<QWProperty>(sharedInstance<QVDUserDefaults>(), name); }

void scrollToTop(QWFormTableViewController& form) {
  if (isTablet()) return;
  DispatchQueue::mainQueue()->async([form = Weak<QWFormTableViewController>(&form)] {
    auto shown = form.get();
    if (shown && shown->numberOfVisibleSections())
      shown->scrollToRowAtIndexPathAnimated(NSIndexPath::indexPathForRowInSection(0, 0), false);
  });
}
Row rowThatOpens(const char* title, const std::function<Ref<UIViewController>()>& make) {
  return cellControllerWithTitleAction(QWLocalizedStringWithString(title),
                                       [make](auto& row) { pushFromRow(row, make()); });
}
void showBusy(const Ref<UIActivityIndicatorView>& spinner, const Ref<UIView>& container, const Ref<UILabel>& text,
              bool busy) {
  text->setHidden(busy);
  busy ? spinner->startAnimating() : spinner->stopAnimating();
  if (!busy) return spinner->removeFromSuperview();
  auto size = container->bounds().size;
  spinner->setCenter({size.width / 2, size.height / 2});
  spinner->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                               UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
  container->addSubview(spinner);
}
String trimmedAddress(const String& typed) {
  return typed ? typed->stringByTrimmingCharactersInSet(NSCharacterSet::whitespaceAndNewlineCharacterSet()) : typed;
}

static bool hasCarrier() {
  auto carrier = make<CTTelephonyNetworkInfo>()->subscriberCellularProvider();
  return carrier && carrier->carrierName() && carrier->carrierName()->length();
}

// ---- options

Ref<QWFormSection> Factory::sectionForOptionsWithPropertyRecommandedValue(const Ref<QWProperty>& property,
                                                                          const Object& recommended) {
  std::vector<Object> rows;
  for (auto& [label, value] : optionsOfProperty(property))
    rows.push_back(cellControllerForOptionWithPropertyLabelValueRecommanded(
        property, label, value, recommended && recommended->isEqual(value)));
  return QWFormSection::sectionWithCellControllersHeaderTitle(make<NSArray>(std::move(rows)),
                                                              QWLocalizedStringWithString(property->name()));
}
Row Factory::cellControllerForOptionWithPropertyLabelValueRecommanded(const Ref<QWProperty>& property,
                                                                      const String& label, const Object& value,
                                                                      bool recommended) {
  auto title = QWLocalizedStringWithString(label);
  if (recommended) title = format("%@ (%@)", title, QWLocalizedStringWithString("kRecommanded"));
  auto row = cellControllerWithTitleAction(title, [=](auto&) { property->setValue(value); });
  row->setValue(property);
  QWBindingsContext context(row);
  bindExecuteBlockImmediatlyWithBlock(
      property->object(), as<NSString>(property->keyPath()), true,
      [=, row = Weak<QWTableViewCellController>(row)](auto&) {
        auto isChosen = equal(property->value(), value);
        if (auto shown = row.get())
          shown->setAccessoryType(isChosen ? UITableViewCellAccessoryCheckmark : UITableViewCellAccessoryNone);
      });
  return row;
}
Ref<UIView> Factory::headerViewWithText(const String& text) {
  auto label = make<UILabel>(CGRectMake(0, 0, 320, FLT_MAX));
  viewName.set(*label, "sectionHeading");
  label->setText(text);
  label->setBackgroundColor(UIColor::clearColor());
  label->setTextColor(ZUVOdeearance::titleColor());
  label->setFont(UIFont::boldSystemFontOfSize(18));
  label->setLineBreakMode(NSLineBreakByWordWrapping);
  label->setNumberOfLines(0);
  label->sizeToFit();
  auto size = label->frame().size;
  label->setFrame({{UIScreen::mainScreen()->scale() > 2 ? 20.0 : 15.0, 10}, size});
  label->setAutoresizingMask(UIViewAutoresizingFlexibleRightMargin);
  auto view = make<UIView>(CGRectMake(0, 0, 320, size.height + 20));
  view->addSubview(label);
  return view;
}

static Ref<QWFormSection> options(const char* name, const char* header, const Object& recommended = {}) {
  auto section = Factory::sectionForOptionsWithPropertyRecommandedValue(setting(name), recommended);
  section->setHeaderView(Factory::headerViewWithText(QWLocalizedStringWithString(header)));
  return section;
}
// Creates the sections again each time the screen appears, because the language of their texts may have changed
// meanwhile.
static Form optionsForm(const char* name, const char* title, const std::function<Array()>& sections) {
  auto form = controllerWithName<QWFormTableViewController>(name);
  form->addSections(sections());
  form->setTitle(QWLocalizedStringWithString(title));
  form->setViewWillAppearBlock([sections](auto& controller, bool) {
    auto form = as<QWFormTableViewController>(controller);
    form->clear();
    form->addSections(sections());
    scrollToTop(*form);
  });
  return form;
}
static Array qualities() {
  auto wifi = options("moviesWifiQuality", "kWifiHeaderTitle");
  auto cellular = options("movies3GQuality", "k3GHeaderTitle", box(0));
  cellular->setFooterTitle(QWLocalizedStringWithString("kMoviesQuality3GFooter"));
  auto note = QWFormSection::sectionWithFooterTitle(QWLocalizedStringWithString("kMoviesQualityHeader"));
  return hasCarrier() ? arrayOf(wifi, cellular, note) : arrayOf(wifi, note);
}
Form Factory::viewControllerForMoviesQuality() {
  return optionsForm("moviesQuality", "moviesQuality_NavBarTitle", qualities);
}
Form Factory::viewControllerForMoviesLanguage() {
  return optionsForm("moviesLanguage", "moviesLanguage_NavBarTitle",
                     [] { return arrayOf(options("moviesLanguage", "moviesLanguage")); });
}
Form Factory::viewControllerForMoviesCaption() {
  return optionsForm("moviesCaption", "captionsLanguage_NavBarTitle",
                     [] { return arrayOf(options("captionsLanguage", "captionsLanguage")); });
}

// ---- the settings

static String qualitySummary() {
  String wifi, cellular;
  auto settings = sharedInstance<QVDUserDefaults>();
  for (auto& [label, quality] : optionsOfProperty(setting("moviesWifiQuality"))) {
    auto value = unboxed<int>(quality);
    if (value == settings->moviesWifiQuality()) wifi = QWLocalizedStringWithString(label);
    if (value == settings->movies3GQuality()) cellular = QWLocalizedStringWithString(label);
  }
  if (!wifi) return {};  // another version has stored a value that is unknown here
  bool namesBoth = hasCarrier() && cellular;
  auto pattern = QWLocalizedStringWithString(namesBoth ? "kMovieQualityDetail" : "kMovieQualityDetailWifiOnly");
  return format(Key(pattern), wifi, cellular);
}
static Row qualityRow() {
  auto row = rowThatOpens("moviesQuality", Factory::viewControllerForMoviesQuality);
  row->setCellStyle(QWTableViewCellStyleSubtitle2);
  auto summarize = [row = Weak<QWTableViewCellController>(row)](auto&) {
    if (auto shown = row.get()) shown->setDetailText(qualitySummary());
  };
  QWBindingsContext context(row);
  auto settings = sharedInstance<QVDUserDefaults>();
  bindWithBlock(settings, "moviesWifiQuality", summarize);
  bindExecuteBlockImmediatlyWithBlock(settings, "movies3GQuality", true, summarize);
  return row;
}

// Returns the text of the account row: "log in" for guests, "log out" with the user name for members.
static String accountText(bool isMember) {
  if (!isMember) return QWLocalizedStringWithString("Connection");
  auto session = CatalogueSite::memberSession();
  auto name = session ? as<NSString>(session->objectForKey("username")) : nullptr;
  // The invisible character after each hyphen keeps a line from ending there, within the name.
  auto unbroken = name ? name->stringByReplacingOccurrencesOfStringWithString("-", "-\u2060") : "";
  return format("%@                    %@", QWLocalizedStringWithString("Disconnect"), unbroken);
}
static void postNotification(const char* name) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(name, nullptr);
}

static Form settingsWith(const Ref<QWFormSection>& films, const Row& quality, bool isMember,
                         const QWTableViewCellControllerBlock& account) {
  auto form = controllerWithName<QWFormTableViewController>("Settings");
  auto title = QWLocalizedStringWithString("Settings");
  form->setTitle(title);
  form->tabBarItem()->setTitle(title);
  films->setHeaderView(Factory::headerViewWithText(QWLocalizedStringWithString("kMoviesSectionTitle")));
  auto accountRow = cellControllerWithTitleAction(accountText(isMember), account);
  if (isMember) accountRow->setCellStyle(QWTableViewCellStyleSubtitle2);  // a long name needs a second line
  auto singleRowSection = [](const Row& row) { return QWFormSection::sectionWithCellControllers(arrayOf(row)); };
  form->addSections(
      arrayOf(films, singleRowSection(rowThatOpens("NewsLetter", Factory::viewControllerForNewsLetterSettings)),
              singleRowSection(accountRow), singleRowSection(rowThatOpens("About", Factory::viewControllerForAbout))));
  form->setViewWillAppearBlock([=](auto& form, bool) {
    quality->setDetailText(qualitySummary());  // the language may have changed
    accountRow->setText(accountText(isMember));
    scrollToTop(*as<QWFormTableViewController>(form));
  });
  form->setViewDidAppearBlock([](auto& form, bool) {
    if (!isTablet()) return;
    DispatchQueue::mainQueue()->async([form = Weak<QWViewController>(form)] {
      if (auto shown = form.get()) shown->setPreferredContentSize({320, 430});
    });
  });
  return form;
}
static Ref<QWFormSection> filmsWith(const Array& properties, const Array& rows) {
  auto section =
      sectionWithObjectPropertiesHeaderTitle(sharedInstance<QVDUserDefaults>(), properties, "kMoviesSectionTitle");
  for (auto& row : section->cellControllers()) as<QWTableViewCellController>(row)->setComponentsRatio(0.4);
  section->addCellControllers(rows);
  return section;
}
Form Factory::viewControllerForSettings() {
  auto quality = qualityRow();
  auto isMember = bool(CatalogueSite::memberSession());
  return settingsWith(filmsWith(arrayOf("moviesLanguage", "captionsLanguage"), arrayOf(quality)), quality, isMember,
                      [isMember](auto& row) {
                        postNotification(isMember ? QVDLogOut : QVDLogin);
                        if (!isMember && !isTablet()) presentLogIn(row->containerController());
                      });
}
Form Factory::viewControllerForSettingsLogOut() {
  auto quality = qualityRow();
  auto rows = arrayOf(rowThatOpens("moviesLanguage", viewControllerForMoviesLanguage), quality,
                      rowThatOpens("captionsLanguage", viewControllerForMoviesCaption));
  return settingsWith(filmsWith(make<NSArray>(), rows), quality, true,
                      [](auto&) { postNotification(QVDLogOutiPhone); });
}
Form Factory::viewControllerForSettingsLogin() {
  auto quality = qualityRow();
  auto rows = arrayOf(rowThatOpens("moviesLanguage", viewControllerForMoviesLanguage),
                      rowThatOpens("captionsLanguage", viewControllerForMoviesCaption), quality);
  return settingsWith(filmsWith(make<NSArray>(), rows), quality, false, [](auto& row) {
    if (!isTablet()) presentLogIn(row->containerController());
  });
}
