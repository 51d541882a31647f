// What the screens of the settings have in common.
#pragma once
#include "app/Classes/Account/QVDViewControllerFactory.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

Ref<QWProperty> setting(const char* name);          // of the viewer's defaults
void scrollToTop(QWFormTableViewController& form);  // on a phone, each time that it appears
Ref<QWTableViewCellController> rowThatOpens(const char* title, const std::function<Ref<UIViewController>()>& make);
// Turns in the middle of a button or a row, in place of its text, while the catalogue is asked.
void showBusy(const Ref<UIActivityIndicatorView>& spinner, const Ref<UIView>& place, const Ref<UILabel>& text,
              bool busy);
void presentLogIn(const Ref<UIViewController>& from);
void askToLogOut(const Ref<UIViewController>& from);
