#include "platform/UIKit/WebPages/PageWindows.h"

IMPLEMENT(PageWindows)

// Scripts may open a window for a few seconds after the viewer's tap. Afterwards open() must return null, so that a
// page can offer a button instead. The browser returns the refused window, which counts as closed, so this script
// replaces it with null. A page may have a variable named "Reflect".
static constexpr char openReplacement[] = R"js({
  const {Reflect: {apply}} = window;
  window.open = new Proxy(open, {
    apply(open, page, values) {
      const opened = apply(open, page, values);
      return opened?.closed ? null : opened;
    }
  });
})js";

void PageWindows::windowWillOpen() { window_->addScript(openReplacement); }
void PageWindows::pageWillOpenWindow(const std::string& url, bool hasUserGesture) {
  wantedURL_ = hasUserGesture ? std::optional(url) : std::nullopt;
}
void PageWindows::pageDidOpenWindow(const OpenedWindow& opened) {
  auto url = std::exchange(wantedURL_, std::nullopt);
  bool isPage = url && PageLoads::isPageURL(*url);
  if (isPage && showInFront(opened, *window_, *url)) return;
  if (!url || isPage) return window_->refuseOpenedWindow(opened);
  window_->closeOpenedWindow(opened);
  loads_->openInOtherProgram(*url, UIWebViewNavigationTypeLinkClicked, true);  // such as a "mailto:" address
}
