// Functions that the screens of the settings share.
#pragma once
#include "app/Classes/Account/QVDViewControllerFactory.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

Ref<QWProperty> setting(const char* name);          // a property of the viewer's defaults
void scrollToTop(QWFormTableViewController& form);  // scrolls to the first row on a phone
Ref<QWTableViewCellController> rowThatOpens(const char* title, const std::function<Ref<UIViewController>()>& make);
// While `busy` is true, shows a spinner in the middle of `container` (a button or a row) instead of its text.
void showBusy(const Ref<UIActivityIndicatorView>& spinner, const Ref<UIView>& container, const Ref<UILabel>& text,
              bool busy);
// Returns a typed e-mail address without spaces around it. Nobody sees them, and keyboards that suggest words add one.
String trimmedAddress(const String& typed);
void presentLogIn(const Ref<UIViewController>& from);
void askToLogOut(const Ref<UIViewController>& from);
