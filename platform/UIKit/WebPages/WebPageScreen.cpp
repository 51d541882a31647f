// How a page shows itself, and what it feels.
#include <QByteArray>
#include <chrono>

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Graphics/Qt.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "platform/UIKit/WebPages/WebPage.h"

// ---- pictures

void WebPage::setLook(const Look& look) {
  if (look_ && *look_ == look) return;
  look_ = look;
  showLook();
}
void WebPage::showLook() {
  if (!look_ || isLooking_) return;  // it would get its former size back
  auto length = [](CGFloat points) { return box(std::max<int64_t>(1, std::lround(points))); };
  send("Emulation.setDeviceMetricsOverride", dictionaryOf({{"width", length(look_->size.width)},
                                                           {"height", length(look_->size.height)},
                                                           {"deviceScaleFactor", box(look_->scale)},
                                                           {"mobile", box(look_->fits)}}));
  auto ground = Dictionary(dictionaryOf({}));
  if (look_->ground) {
    auto colour = colorOf(look_->ground->CGColor());
    ground = dictionaryOf(
        {{"color",
          dictionaryOf(
              {{"r", box(colour.red())}, {"g", box(colour.green())}, {"b", box(colour.blue())}, {"a", box(1)}})}});
  }
  send("Emulation.setDefaultBackgroundColorOverride", ground);
  lookLater(true);
}

void WebPage::setShown(bool isShown) {
  if (std::exchange(isShown_, isShown) != isShown) showPictures();
}
static Dictionary pictureFormat() { return dictionaryOf({{"format", "jpeg"}, {"quality", box(90)}}); }
void WebPage::showPictures() {
  send(isShown_ ? "Page.startScreencast" : "Page.stopScreencast", isShown_ ? pictureFormat() : dictionaryOf({}));
  lookLater(true);
}

// The browser sends a picture whenever something has changed, but loses some that follow others closely, and sometimes
// the first one of a new size. So the page is looked at once more when it has come to rest.
void WebPage::lookLater(bool mayLackPictures) {
  constexpr double rest = 0.15;
  mayLackPictures_ |= mayLackPictures;
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "look", nullptr);
  performSelectorWithObjectAfterDelayInModes(this, "look", nullptr, rest, arrayOf(NSRunLoopCommonModes));
}
static double now() {  // by the clock that the browser reads, too
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
void WebPage::look() {
  recentPictures_ = 0;
  if (isLooking_) return lookLater(false);
  if (!std::exchange(mayLackPictures_, false) || !hasPage_ || !isShown_) return;
  isLooking_ = true;
  Weak<WebPage> weak = this;
  browser_->send("Page.captureScreenshot", pictureFormat(), session_,
                 [weak, before = pictures_, look = look_, time = now()](auto& seen) {
                   auto page = weak.get();
                   if (!page) return;
                   page->isLooking_ = false;
                   if (page->look_ != look) return page->showLook();
                   if (!seen || page->pictures_ != before) return;
                   page->latestTime_ = time;
                   page->draw(as<NSString>(seen["data"]));
                 });
}
void WebPage::draws(const Dictionary& values) {
  auto data = as<NSString>(values["data"]);
  auto told = as<NSNumber>(as<NSDictionary>(values["metadata"])["timestamp"]);
  double time = told ? told->doubleValue() : now();
  constexpr double delay = 5;                                    // at most; a clock that was set back is another matter
  if (time < latestTime_ && time > latestTime_ - delay) return;  // on a busy machine, they overtake each other
  latestTime_ = time;
  if (equal(data, latestPicture_)) return;  // looking at it can be what has brought it
  latestPicture_ = data;
  ++pictures_;
  lookLater(++recentPictures_ > 1);
  draw(data);
}

// One after the other. Of those that come meanwhile, the last one counts.
void WebPage::draw(const String& data) {
  static auto& queue = *new Ref<DispatchQueue>(make<DispatchQueue>("pictures of web pages"));
  nextPicture_ = data;
  if (std::exchange(isDrawing_, true)) return;
  Weak<WebPage> weak = this;
  queue->async([weak, data = std::exchange(nextPicture_, nullptr)] {
    auto& text = data->utf8();
    auto bytes = QByteArray::fromBase64(QByteArray::fromRawData(text.data(), qsizetype(text.size())));
    auto picture = imageOf(QImage::fromData(bytes, "JPEG"));
    DispatchQueue::mainQueue()->async([weak, picture] {
      auto page = weak.get();
      if (!page) return;
      page->isDrawing_ = false;
      if (page->owner_ && page->hasPage_ && page->isShown_ && picture) page->owner_->pageShows(picture);
      if (page->nextPicture_) page->draw(page->nextPicture_);
    });
  });
}

// ---- fingers and the wheel

// The browser counts places in the page's own points. Pictures tell too late how large these are: two fingers would
// spread a page more and more.
void WebPage::measure(std::function<void(WebPage&)> then) {
  if (session_.empty()) return;
  browser_->ask("Page.getLayoutMetrics", dictionaryOf({}), session_, [weak = Weak<WebPage>(this), then](auto& told) {
    auto page = weak.get();
    if (!page) return;
    auto shown = told ? as<NSDictionary>(told["cssVisualViewport"]) : nullptr;
    auto zoom = shown ? as<NSNumber>(shown["scale"]) : nullptr;
    if (zoom && zoom->doubleValue() > 0) page->zoom_ = zoom->doubleValue();
    then(*page);
  });
}

void WebPage::touch(const std::string& kind, const Fingers& fingers) {
  if (session_.empty()) return;
  bool moves = kind != "touchStart" && !fingers.empty();  // others may have left
  Touch touch{moves ? "touchMove" : kind, fingers};
  bool goesOn = moves && !touches_.empty() && touches_.back().kind == touch.kind &&
                touches_.back().fingers.size() == fingers.size();  // what two have spread stays when one leaves
  goesOn ? void(touches_.back() = touch) : touches_.push_back(touch);
  feel();
}
// One after the other. Two fingers that move wait until the page has followed them, since it has another size then, and
// until the browser has seen that; one that drags it leaves it as large as it is.
void WebPage::feel() {
  if (isFeeling_ || touches_.empty()) return;
  isFeeling_ = true;
  auto& next = touches_.front();
  bool drags = next.kind == "touchMove" && next.fingers.size() == 1 && felt_ == 1;
  drags ? feelNext() : measure([](WebPage& page) { page.feelNext(); });
}
void WebPage::feelNext() {
  if (touches_.empty()) return;  // its window has closed
  auto [kind, fingers] = touches_.front();
  touches_.pop_front();
  felt_ = fingers.size();
  std::vector<Object> points;
  for (auto& [finger, at] : fingers)
    points.push_back(dictionaryOf({{"id", box(finger)}, {"x", box(at.x / zoom_)}, {"y", box(at.y / zoom_)}}));
  constexpr double twoFrames = 1 / 30.0;
  auto followed = [weak = Weak<WebPage>(this)](auto&) {
    if (auto page = weak.get())
      performSelectorWithObjectAfterDelayInModes(page, "feelOn", nullptr, twoFrames, arrayOf(NSRunLoopCommonModes));
  };
  bool mayZoom = kind == "touchMove" && fingers.size() > 1;
  browser_->send("Input.dispatchTouchEvent",
                 dictionaryOf({{"type", kind}, {"touchPoints", make<NSArray>(std::move(points))}}), session_,
                 mayZoom ? Browser::Answer(followed) : nullptr);
  if (!mayZoom) feelOn();
}
void WebPage::feelOn() {
  isFeeling_ = false;
  feel();
}
void WebPage::turnWheel(CGPoint place, CGPoint way) {
  measure([=](WebPage& page) {
    page.send("Input.dispatchMouseEvent", dictionaryOf({{"type", "mouseWheel"},
                                                        {"x", box(place.x / page.zoom_)},
                                                        {"y", box(place.y / page.zoom_)},
                                                        {"deltaX", box(-way.x)},
                                                        {"deltaY", box(-way.y)}}));
  });
}
