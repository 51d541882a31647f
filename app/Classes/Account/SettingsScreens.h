// What the screens of the settings have in common.
#pragma once
#include "app/Classes/Account/QVDViewControllerFactory.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Device/UIDevice.h"

Ref<QWProperty> setting(const char* name);            // of the viewer's defaults
void beginAtTheTop(QWFormTableViewController& form);  // on a phone, each time that it appears
Ref<QWTableViewCellController> rowThatOpens(const char* title, const std::function<Ref<UIViewController>()>& make);
void presentLogIn(const Ref<UIViewController>& from);
void askToLogOut(const Ref<UIViewController>& from);
