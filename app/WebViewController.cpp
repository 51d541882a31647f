#include "app/WebViewController.h"

#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(WebViewController)

void WebViewController::viewDidLoad() {
  super::viewDidLoad();
  navigationItem()->setLeftBarButtonItem(
      make<UIBarButtonItem>(QWLocalizedStringWithString("Cancel"), UIBarButtonItemStyleDone, this, "dismissMe"));
}
void WebViewController::dismissMe() {
  if (auto navigation = navigationController()) navigation->dismissViewControllerAnimatedCompletion(true, nullptr);
}
