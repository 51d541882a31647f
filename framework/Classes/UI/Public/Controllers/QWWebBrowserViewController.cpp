#include "framework/Classes/UI/Public/Controllers/QWWebBrowserViewController.h"

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/UI/Private/FrameworkImage.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

IMPLEMENT(QWWebBrowserViewController)

void QWWebBrowserViewController::init(const Ref<NSURL>& url, const QWWebViewDidFinishLoadingBlock& block) {
  super::init();
  homeURL_ = url;
  setAutoManageNavigationAndToolBar(true);
  setWebViewDidFinishLoadingBlock(block);
}
Ref<QWWebBrowserViewController> QWWebBrowserViewController::webBrowserWithUrl(const Ref<NSURL>& url) {
  return make<QWWebBrowserViewController>(url);
}

Ref<NSURL> QWWebBrowserViewController::homeURL() const { return homeURL_; }
void QWWebBrowserViewController::setHomeURL(Ref<NSURL> url) {
  change("homeURL", [&] { homeURL_ = url; });
  if (!isViewDisplayed() || !webController()) return;
  webController()->loadURL(url);
  for (auto& item : {backButtonItem(), forwardButtonItem()})
    if (item) item->setEnabled(false);
}
Ref<NSURL> QWWebBrowserViewController::currentURL() const {
  return webController() ? webController()->currentURL() : nullptr;
}

// ---- buttons

void QWWebBrowserViewController::setBarButtonItemForItemTypeTargetAction(const Ref<UIBarButtonItem>& item, int64_t type,
                                                                         const Object& target, Selector action) {
  struct ButtonSetup {
    void (QWWebBrowserViewController::*store)(Ref<UIBarButtonItem>);
    const char* name;
    Selector action;  // replaces the caller's action
    bool isEnabled;
  };
  static const ButtonSetup buttonSetups[] = {
      {&QWWebBrowserViewController::setBackButtonItem, "backButtonItem", "actionGoBack", false},
      {&QWWebBrowserViewController::setForwardButtonItem, "forwardButtonItem", "actionGoForward", false},
      {&QWWebBrowserViewController::setRefreshButtonItem, "refreshButtonItem", "actionRefresh", true},
      {&QWWebBrowserViewController::setActionButtonItem, "actionButtonItem", {}, true}};
  if (target) item->setTarget(target);
  if (action) item->setAction(action);
  if (type >= QWWebBrowserItemTypeBack && type <= QWWebBrowserItemTypeAction) {
    auto& setup = buttonSetups[type];
    (this->*setup.store)(item);
    viewName.set(*item, setup.name);
    if (setup.action) {
      item->setTarget(this);
      item->setAction(setup.action);
    }
    item->setEnabled(setup.isEnabled);
  }
  item->setTag(type);
}
void QWWebBrowserViewController::setButtonItemWithSystemItemTypeTargetAction(UIBarButtonSystemItem systemItem,
                                                                             int64_t type, const Object& target,
                                                                             Selector action) {
  setBarButtonItemForItemTypeTargetAction(make<UIBarButtonItem>(systemItem, target, action), type, target, action);
}
void QWWebBrowserViewController::setButtonItemWithImageTypeTargetAction(const Ref<UIImage>& image, int64_t type,
                                                                        const Object& target, Selector action) {
  setBarButtonItemForItemTypeTargetAction(make<UIBarButtonItem>(image, UIBarButtonItemStylePlain, target, action), type,
                                          target, action);
}

void QWWebBrowserViewController::actionGoBack() {
  webView()->goBack();
  updateHistoryButtons();
}
void QWWebBrowserViewController::actionGoForward() {
  webView()->goForward();
  updateHistoryButtons();
}
void QWWebBrowserViewController::actionRefresh() { webView()->reload(); }
void QWWebBrowserViewController::updateHistoryButtons() {
  if (backButtonItem()) backButtonItem()->setEnabled(webView()->canGoBack());
  if (forwardButtonItem()) forwardButtonItem()->setEnabled(webView()->canGoForward());
}

void QWWebBrowserViewController::replaceItemWithTagWithItemInToolbar(int64_t tag, const Ref<UIBarButtonItem>& item,
                                                                     const Ref<UIToolbar>& toolbar) {
  auto items = toolbar ? toolbar->items() : nullptr;
  if (!items || !item) return;
  for (size_t i = 0; i < items->count(); ++i) {
    if (as<UIBarButtonItem>(items[i])->tag() != tag) continue;
    auto changed = as<NSMutableArray>(items->mutableCopy());
    changed->replaceObjectAtIndexWithObject(i, item);
    return toolbar->setItems(changed);
  }
}
void QWWebBrowserViewController::replaceRefreshButton(const Ref<UIBarButtonItem>& item) {
  if (auto navigation = navigationController())
    replaceItemWithTagWithItemInToolbar(QWWebBrowserItemTypeRefresh, item, navigation->toolbar());
}

// ---- view events

void QWWebBrowserViewController::viewDidLoad() {
  super::viewDidLoad();
  setWebController(make<QWWebViewController>());
  webController()->setWebViewDidFinishLoadingBlock(webViewDidFinishLoadingBlock());
  auto page = webController()->view();
  page->setFrame(view()->bounds());
  page->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  setWebView(webController()->webView());
  view()->addSubview(page);

  setButtonItemWithImageTypeTargetAction(frameworkImage("QWWebViewControllerGoBack"), QWWebBrowserItemTypeBack, nullptr,
                                         {});
  setButtonItemWithImageTypeTargetAction(frameworkImage("QWWebViewControllerGoForward"), QWWebBrowserItemTypeForward,
                                         nullptr, {});
  setButtonItemWithSystemItemTypeTargetAction(UIBarButtonSystemItemRefresh, QWWebBrowserItemTypeRefresh, nullptr, {});
  auto spinner = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleWhite);
  spinner->startAnimating();
  setSpinnerItem(make<UIBarButtonItem>(spinner));
  viewName.set(*spinnerItem(), "spinnerItem");
  spinnerItem()->setTag(QWWebBrowserItemTypeRefresh);
}
void QWWebBrowserViewController::viewDidUnload() {
  super::viewDidUnload();
  for (auto setItem :
       {&QWWebBrowserViewController::setBackButtonItem, &QWWebBrowserViewController::setForwardButtonItem,
        &QWWebBrowserViewController::setRefreshButtonItem, &QWWebBrowserViewController::setActionButtonItem,
        &QWWebBrowserViewController::setSpinnerItem})
    (this->*setItem)(nullptr);
  setWebView(nullptr);
}

void QWWebBrowserViewController::updateToolbarItems() {
  auto space = make<UIBarButtonItem>(UIBarButtonSystemItemFixedSpace, nullptr, Selector());
  space->setWidth(57);
  auto items = make<NSMutableArray>();
  for (auto& item :
       {backButtonItem(), space, forwardButtonItem(),
        make<UIBarButtonItem>(UIBarButtonSystemItemFlexibleSpace, nullptr, Selector()), refreshButtonItem()})
    if (item) items->addObject(item);
  if (actionButtonItem()) {
    items->addObject(space);
    items->addObject(actionButtonItem());
  }
  setToolbarItemsAnimated(items, false);
}

// Runs `viewWillAppearEndBlock` after the browser has set up its page and toolbar, instead of in the base class.
void QWWebBrowserViewController::viewWillAppear(bool animated) {
  bool hasCancelledSwipe = state() == QWViewControllerStateWillDisappear;  // then the current page stays
  auto endBlock = viewWillAppearEndBlock();
  setViewWillAppearEndBlock(nullptr);
  super::viewWillAppear(animated);
  webController()->viewWillAppear(animated);
  webController()->setDelegate(this);

  auto navigation = navigationController();
  setWasUsingToolbar(navigation && !navigation->toolbarHidden());
  setWasUsingNavigationbar(navigation && !navigation->navigationBarHidden());
  if (!hasCancelledSwipe) webController()->loadURL(homeURL_);
  updateToolbarItems();
  if (navigation && autoManageNavigationAndToolBar()) {
    navigation->setNavigationBarHiddenAnimated(false, animated);
    navigation->setToolbarHiddenAnimated(false, animated);
  }
  if (hasCancelledSwipe) webView()->loading() ? webViewDidStartLoad(webView()) : webViewDidFinishLoad(webView());
  if (!endBlock) return;
  setViewWillAppearEndBlock(endBlock);  // restored before the call, because the block may remove itself
  endBlock(this, animated);
}
void QWWebBrowserViewController::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  UIApplication::sharedApplication()->setNetworkActivityIndicatorVisible(false);
  webController()->viewWillDisappear(animated);
  webController()->setDelegate(nullptr);
  auto navigation = navigationController();
  if (!navigation || !autoManageNavigationAndToolBar()) return;
  navigation->setToolbarHiddenAnimated(!wasUsingToolbar(), animated);
  navigation->setNavigationBarHiddenAnimated(!wasUsingNavigationbar(), animated);
}

// ---- calls from the web view

// Returns the first 200 letters of the page's title, since a title of some megabytes would take seconds to transfer and
// lay out. The page may have replaced functions such as slice(), so this script calls none.
static constexpr char titleScript[] = R"js({
  const title = `${document.title}`, isPairCut = title[199] >= '\uD800' && title[199] <= '\uDBFF';
  let start = '';
  for (let i = 0; i < title.length && i < (isPairCut ? 199 : 200); ++i) start += title[i];
  start;
})js";

void QWWebBrowserViewController::webViewDidStartLoad(WebView) {
  UIApplication::sharedApplication()->setNetworkActivityIndicatorVisible(true);
  replaceRefreshButton(spinnerItem());
}
void QWWebBrowserViewController::webViewDidFinishLoad(WebView) {
  UIApplication::sharedApplication()->setNetworkActivityIndicatorVisible(false);
  if (showDocumentTitle()) setTitle(webView()->stringByEvaluatingJavaScriptFromString(titleScript));
  replaceRefreshButton(refreshButtonItem());
  updateHistoryButtons();
}
// Shows the refresh button again, so the user can retry.
void QWWebBrowserViewController::webViewDidFailLoadWithError(WebView, const Ref<NSError>&) {
  UIApplication::sharedApplication()->setNetworkActivityIndicatorVisible(false);
  replaceRefreshButton(refreshButtonItem());
  updateHistoryButtons();
}
