#include "platform/UIKit/WebPages/WebPagePart.h"

#include <algorithm>
#include <array>
#include <chrono>

#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(WebPagePart)

void WebPagePart::init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner) {
  window_ = window;
  owner_ = owner;
  window->tell(this);
}

void WebPagePart::watchPages(const char* reporter, const char* script) {
  window_->send("Runtime.enable");  // otherwise later documents don't get the function
  window_->send("Runtime.addBinding", dictionaryOf({{"name", reporter}, {"executionContextName", world}}));
  window_->send("Page.addScriptToEvaluateOnNewDocument", dictionaryOf({{"source", script}, {"worldName", world}}));
}
Dictionary WebPagePart::reportIn(const std::string& event, const Dictionary& values, const char* reporter) {
  if (event != "Runtime.bindingCalled" || textIn(values, "name") != reporter) return nullptr;
  return as<NSDictionary>(NSJSONSerialization::JSONObjectWithData(make<NSData>(textIn(values, "payload"))));
}

void WebPagePart::measure(std::function<void(std::optional<double> zoom)> then) {
  window_->ask("Page.getLayoutMetrics", dictionaryOf({}), toldTo(this, [then](auto&, auto& told) {
                 auto shown = told ? as<NSDictionary>(told["cssVisualViewport"]) : nullptr;
                 auto zoom = shown ? as<NSNumber>(shown["scale"]) : nullptr;
                 bool isTold = zoom && zoom->doubleValue() > 0;
                 then(isTold ? std::optional(zoom->doubleValue()) : std::nullopt);
               }));
}

// Returns the rectangle around an element, which may be rotated.
static CGRect placeOf(const Ref<NSArray>& corners, double zoom) {
  auto extent = [&](size_t first) {
    std::array<CGFloat, 4> all;
    for (size_t i = 0; i < all.size(); ++i) all[i] = as<NSNumber>(corners[first + 2 * i])->doubleValue() * zoom;
    return std::minmax({all[0], all[1], all[2], all[3]});
  };
  auto [left, right] = extent(0);
  auto [top, bottom] = extent(1);
  return {{left, top}, {right - left, bottom - top}};
}
void WebPagePart::locate(const Object& element, std::function<void(CGRect place)> then) {
  measure([this, element, then](auto zoom) {
    if (!zoom) return;
    window_->ask("DOM.getBoxModel", dictionaryOf({{"objectId", element}}),
                 toldTo(this, [then, zoom = *zoom](auto&, auto& found) {
                   auto box = found ? as<NSDictionary>(found["model"]) : nullptr;
                   if (box) then(placeOf(as<NSArray>(box["border"]), zoom));
                 }));
  });
}

double WebPagePart::now() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
bool WebPagePart::isAnswer(const Dictionary& paused) {
  return paused["responseStatusCode"] || paused["responseErrorReason"];
}
Ref<NSError> WebPagePart::cantBeShown() {
  return urlError(NSURLErrorCannotDecodeContentData, "What the server sends can't be shown.");
}
void WebPagePart::breakOff(const Dictionary& paused) {
  window_->sendToBrowser("Fetch.failRequest",
                         dictionaryOf({{"requestId", paused["requestId"]}, {"errorReason", "Aborted"}}));
}
