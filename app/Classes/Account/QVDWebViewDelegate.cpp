#include "app/Classes/Account/QVDWebViewDelegate.h"

#include "app/Classes/Account/QVDViewControllerFactory.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QVDWebViewDelegate)

bool QVDWebViewDelegate::webViewShouldStartLoadWithRequestNavigationType(WebView, const Ref<NSURLRequest>& request,
                                                                         UIWebViewNavigationType type) {
  if (type != UIWebViewNavigationTypeLinkClicked) return true;
  UIApplication::sharedApplication()->openURL(request->URL());
  return false;
}

// Shows a page of the bundle. The application's version is inserted in two places.
Ref<QWViewController> QVDViewControllerFactory::viewControllerForAbout() {
  auto screen = controllerWithName<QWViewController>("About");
  screen->setViewDidLoadBlock([](auto& screen) {
    auto page = make<UIWebView>(screen->view()->bounds());
    page->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    page->setBackgroundColor(UIColor::blackColor());
    page->setOpaque(false);
    page->setDelegate(sharedInstance<QVDWebViewDelegate>());
    screen->view()->addSubview(page);
    auto path = QWLocalizationManager::sharedManager()->localizedBundle()->pathForResourceOfType("about", "html");
    auto text = path ? NSData::dataWithContentsOfFile(path) : nullptr;
    if (!text) return;
    auto version = QWApplicationVersion();
    page->loadHTMLStringBaseURL(format(Key(text->text()), version, version), NSURL::fileURLWithPath(path));
  });
  return screen;
}
