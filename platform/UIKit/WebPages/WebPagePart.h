// The base of what belongs to a web page: it hears of the page's window, and speaks to who shows the page.
#pragma once
#include "platform/UIKit/WebPages/BrowserWindow.h"
#include "platform/UIKit/WebPages/WebPageOwner.h"

class WebPagePart : public NSObject, public BrowserWindow::Listener {
  OBJECT(WebPagePart, NSObject)
  void init() override {}
  void init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner);

  static Ref<NSError> cantBeShown();  // the error of a load that leads to a file which neither browser nor reader know

 protected:
  // A script that runs in each document and its frames from their start, in a world of its own that theirs don't see.
  // It calls the function of that name with a dictionary in JSON; reportIn answers that one when the window hears of
  // it.
  static constexpr char world[] = "application";
  void watchPages(const char* reporter, const char* script);
  static Dictionary reportIn(const std::string& event, const Dictionary& values, const char* reporter);

  // Tells by how much the page is enlarged: by two fingers, or since it was made to fit. The browser counts places in
  // the page's own points. A page that makes way for another tells nothing.
  void measure(std::function<void(std::optional<double> zoom)> then);
  // Tells where an element of the page, as the browser names it, lies on the page's screen. Scripts don't know that in
  // a frame of another site.
  void locate(const Object& element, std::function<void(CGRect place)> then);

  static double now();                             // in seconds since 1970, by the clock that the browser reads, too
  static bool isAnswer(const Dictionary& paused);  // of a server, and not what it is asked
  void breakOff(const Dictionary& paused);         // what a server is asked

  Ref<BrowserWindow> window_;
  Weak<WebPageOwner> owner_;
};
