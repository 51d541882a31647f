#include "platform/UIKit/WebPages/PagePictures.h"

#include <QByteArray>
#include <cmath>

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Graphics/Qt.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PagePictures)

// ---- settings

void PagePictures::windowOpens() {
  window_->send("Page.setLifecycleEventsEnabled", dictionaryOf({{"enabled", box(true)}}));
  applyLook();
  if (isShown_) showPictures();
}
void PagePictures::pageArrives() {
  isPainted_ = false;
  if (std::exchange(isLooking_, false)) applyLook();  // the screenshot was of the previous page and won't arrive
}
void PagePictures::pageGoes(const Ref<NSError>&) {
  isPainted_ = isLooking_ = false;
  latest_ = nullptr;
  if (auto owner = owner_.get()) owner->pageShows(nullptr);
}

void PagePictures::setLook(const Look& look) {
  if (look_ && *look_ == look) return;
  look_ = look;
  window_->setScale(look.scale);
  applyLook();
}
void PagePictures::applyLook() {
  if (!look_ || isLooking_) return;  // the end of the screenshot would restore the previous size
  auto length = [](CGFloat points) { return box(std::max<int64_t>(1, std::lround(points))); };
  window_->send("Emulation.setDeviceMetricsOverride", dictionaryOf({{"width", length(look_->size.width)},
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
  window_->send("Emulation.setDefaultBackgroundColorOverride", ground);
  scheduleScreenshot(true);
}

void PagePictures::setShown(bool isShown) {
  if (std::exchange(isShown_, isShown) != isShown) showPictures();
}
static Dictionary pictureFormat() { return dictionaryOf({{"format", "jpeg"}, {"quality", box(90)}}); }
void PagePictures::showPictures() {
  isShown_ ? window_->send("Page.startScreencast", pictureFormat()) : window_->send("Page.stopScreencast");
  scheduleScreenshot(true);
}

// ---- receiving images

// The browser sends an image whenever the page has changed, but drops some that follow others closely, and sometimes
// the first one of a new size. So a screenshot is taken once the page has come to rest.
void PagePictures::scheduleScreenshot(bool mayLackPictures) {
  constexpr double rest = 0.15;
  mayLack_ |= mayLackPictures;
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "look", nullptr);
  performSelectorWithObjectAfterDelayInModes(this, "look", nullptr, rest, arrayOf(NSRunLoopCommonModes));
}
void PagePictures::look() {
  recent_ = 0;
  if (isLooking_) return scheduleScreenshot(false);
  if (!std::exchange(mayLack_, false) || !isPainted_ || !isShown_) return;
  isLooking_ = true;
  window_->send("Page.captureScreenshot", pictureFormat(),
                toldTo(this, [before = count_, look = look_, time = now()](auto& pictures, auto& seen) {
                  pictures.isLooking_ = false;
                  if (pictures.look_ != look) return pictures.applyLook();
                  if (!seen || pictures.count_ != before) return;
                  pictures.latestTime_ = time;
                  pictures.draw(as<NSString>(seen["data"]));
                }));
}
void PagePictures::hears(const std::string& event, const Dictionary& values) {
  if (event == "Page.screencastFrame" && isPainted_) receiveImage(values);
  if (event == "Page.lifecycleEvent" && window_->is(textIn(values, "frameId")))
    handlePaintEvent(textIn(values, "name"));
}
// A page is white until it has painted something, so the previous page stays visible until then. Some pages never paint
// anything; for these, the end of their network requests counts instead.
void PagePictures::handlePaintEvent(const std::string& event) {
  bool isThere = window_->hasPage() && (event == "firstPaint" || event == "networkAlmostIdle");
  if (!isThere || std::exchange(isPainted_, true)) return;
  mayLack_ = true;
  look();
}
void PagePictures::receiveImage(const Dictionary& values) {
  auto data = as<NSString>(values["data"]);
  auto told = as<NSNumber>(as<NSDictionary>(values["metadata"])["timestamp"]);
  double time = told ? told->doubleValue() : now();
  constexpr double delay = 5;  // a larger difference means that the clock was set back
  if (time < latestTime_ && time > latestTime_ - delay)
    return;  // images may arrive in the wrong order on a busy machine
  latestTime_ = time;
  if (equal(data, latest_)) return;  // taking a screenshot can cause the same image again
  latest_ = data;
  ++count_;
  scheduleScreenshot(++recent_ > 1);
  draw(data);
}

// Decodes one image at a time. Of those that arrive meanwhile, only the last one is drawn.
void PagePictures::draw(const String& data) {
  static auto& queue = *new Ref<DispatchQueue>(make<DispatchQueue>("pictures of web pages"));
  next_ = data;
  if (std::exchange(isDrawing_, true)) return;
  queue->async([weak = Weak<PagePictures>(this), data = std::exchange(next_, nullptr)] {
    auto& text = data->utf8();
    auto bytes = QByteArray::fromBase64(QByteArray::fromRawData(text.data(), qsizetype(text.size())));
    auto picture = imageOf(QImage::fromData(bytes, "JPEG"));
    DispatchQueue::mainQueue()->async([weak, picture] {
      auto pictures = weak.get();
      if (!pictures) return;
      pictures->isDrawing_ = false;
      auto owner = pictures->owner_.get();
      if (owner && pictures->isPainted_ && pictures->isShown_ && picture) owner->pageShows(picture);
      if (pictures->next_) pictures->draw(pictures->next_);
    });
  });
}
