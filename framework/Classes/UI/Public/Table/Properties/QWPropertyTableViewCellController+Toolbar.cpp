// The toolbar above the keyboard, with buttons that move the focus to the previous or next row.
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Graphics/UIColor.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Views/UILabel.h"

using PropertyRow = QWPropertyTableViewCellController;

void PropertyRow::previous(const Object&) { activatePreviousResponder(); }
void PropertyRow::next(const Object&) { activateNextResponder(); }
void PropertyRow::done(const Object&) {
  if (auto cell = view()) cell->endEditing(true);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWSheetResignNotification, nullptr);
}

Ref<UIToolbar> PropertyRow::navigationToolbar() const {
  if (!enableNavigationToolbar()) return {};
  auto& row = const_cast<PropertyRow&>(*this);
  if (!navigationToolbar_) {
    row.navigationToolbar_ = make<UIToolbar>(CGRectMake(0, 0, 320, 44));
    row.navigationToolbar_->setBarStyle(UIBarStyleBlackTranslucent);
  }
  if (auto list = containerController(); list && list->isViewDisplayed()) {
    navigationToolbar_->setItems(row.toolbarItems());
    applyStylePropertyName(navigationToolbar_, row.controllerStyle(), "navigationToolbar");
  }
  return navigationToolbar_;
}
void PropertyRow::setNavigationToolbar(Ref<UIToolbar> toolbar) {
  change("navigationToolbar", [&] { navigationToolbar_ = toolbar; });
}

Array PropertyRow::toolbarItems() {
  auto item = [this](const char* title, UIBarButtonItemStyle style, Selector action) {
    return make<UIBarButtonItem>(QWLocalizedStringWithString(title), style, Object(this), action);
  };
  auto items = make<NSMutableArray>();
  auto back = item("Previous", UIBarButtonItemStyleBordered, "previous:");
  back->setEnabled(hasPreviousResponder());
  items->addObject(back);
  items->addObject(hasNextResponder() ? item("Next", UIBarButtonItemStyleBordered, "next:")
                                      : item("Done", UIBarButtonItemStyleDone, "done:"));
  if (auto text = localizedForProperty("%@_NavigationBar"); text->length()) {
    auto label = make<UILabel>(CGRectMake(0, 0, 200, 44));
    viewName.set(*label, "PropertyNavigationBarLabel");
    label->setText(text);
    label->setTextColor(UIColor::whiteColor());
    label->setBackgroundColor(UIColor::clearColor());
    items->addObject(make<UIBarButtonItem>(Ref<UIView>(label)));
  }
  return items;
}
