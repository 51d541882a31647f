// The base class for the parts of a web page. Each observes the page's window, and notifies the view that shows the
// page.
#pragma once
#include "platform/UIKit/WebPages/BrowserWindow.h"
#include "platform/UIKit/WebPages/WebPageOwner.h"

class WebPagePart : public NSObject, public BrowserWindow::Listener {
  OBJECT(WebPagePart, NSObject)
  void init() override {}
  void init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner);

  static Ref<NSError> cantBeShown();  // the error for a file that can't be shown

 protected:
  // Runs a script in each document and frame when it starts, isolated from the page's own scripts. The script calls the
  // function named `reporter` with a dictionary as JSON. `reportIn` returns this dictionary if the event is such a
  // call, otherwise null.
  static constexpr char world[] = "application";
  void watchPages(const char* reporter, const char* script);
  static Dictionary reportIn(const std::string& event, const Dictionary& values, const char* reporter);

  // Passes the page's zoom to `then`, which is needed because the browser's positions are in the page's own points.
  // Passes no value if the page doesn't respond, such as while it is being replaced.
  void measure(std::function<void(std::optional<double> zoom)> then);
  // Passes the frame of an element on the page's visible area to `then`. `element` is the browser's ID for it. This
  // also works in frames of other sites, where scripts can't compute it.
  void locate(const Object& element, std::function<void(CGRect place)> then);

  static double now();                             // in seconds since 1970, by the same clock as the browser's
  static bool isAnswer(const Dictionary& paused);  // whether a paused request already has its response
  void breakOff(const Dictionary& paused);         // cancels a paused request

  Ref<BrowserWindow> window_;
  Weak<WebPageOwner> owner_;
};
