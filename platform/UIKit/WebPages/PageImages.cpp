#include "platform/UIKit/WebPages/PageImages.h"

#include <QByteArray>

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Graphics/Qt.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageImages)

// ---- settings

void PageImages::windowWillOpen() {
  window_->enablePaintEvents();
  applySizeAndBackground();
  if (isVisible_) applyVisibility();
}
void PageImages::setAppearance(const Appearance& appearance) {
  if (appearance_ && *appearance_ == appearance) return;
  appearance_ = appearance;
  window_->setScale(appearance.scale);
  applySizeAndBackground();
}
void PageImages::applySizeAndBackground() {
  if (!appearance_ || isTakingScreenshot_) return;  // the end of the screenshot would restore the previous size
  window_->setPageSize(appearance_->size, appearance_->scale, appearance_->fitsPage);
  window_->setBackgroundColor(appearance_->backgroundColor);
  scheduleScreenshot(true);
}
void PageImages::setVisible(bool isVisible) {
  if (std::exchange(isVisible_, isVisible) != isVisible) applyVisibility();
}
void PageImages::applyVisibility() {
  window_->setSendsImages(isVisible_);
  scheduleScreenshot(true);
}

// ---- the current page

void PageImages::pageDidChange() {
  hasPainted_ = false;
  latestTime_ = now();  // images of the previous page may arrive later
  if (std::exchange(isTakingScreenshot_, false))
    applySizeAndBackground();  // the previous page's screenshot won't arrive
}
void PageImages::pageDidEnd(const Ref<NSError>&) {
  hasPainted_ = isTakingScreenshot_ = false;
  latestImage_ = nullptr;
  if (auto owner = owner_.get()) owner->showPageImage(nullptr);
}
// A page is white until it has painted something, so the previous page stays visible until then.
void PageImages::pageDidPaint() {
  if (!window_->hasPage() || std::exchange(hasPainted_, true)) return;
  mayBeOutdated_ = true;
  takeScreenshot();
}

// ---- receiving images

// The browser sends an image whenever the page has changed, but drops some that follow others closely, and sometimes
// the first one of a new size. So a screenshot is taken once the page has come to rest.
void PageImages::scheduleScreenshot(bool mayBeOutdated) {
  constexpr double rest = 0.15;
  mayBeOutdated_ |= mayBeOutdated;
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "takeScreenshot", nullptr);
  performSelectorWithObjectAfterDelayInModes(this, "takeScreenshot", nullptr, rest, arrayOf(NSRunLoopCommonModes));
}
void PageImages::takeScreenshot() {
  countSinceRest_ = 0;
  if (isTakingScreenshot_) return scheduleScreenshot(false);
  if (!std::exchange(mayBeOutdated_, false) || !hasPainted_ || !isVisible_) return;
  isTakingScreenshot_ = true;
  window_->takeScreenshot(
      ifAlive(this, [count = imageCount_, appearance = appearance_, time = now()](auto& images, const String& jpeg) {
        images.isTakingScreenshot_ = false;
        if (images.appearance_ != appearance) return images.applySizeAndBackground();
        if (!jpeg || images.imageCount_ != count) return;
        images.latestTime_ = time;
        images.showImage(jpeg);
      }));
}
void PageImages::imageDidArrive(const PageImage& image) {
  if (!hasPainted_) return;
  double time = image.time.value_or(now());
  constexpr double maxDelay = 5;  // a larger difference means that the clock was set back
  if (time < latestTime_ && time > latestTime_ - maxDelay)
    return;  // images may arrive in the wrong order on a busy machine
  latestTime_ = time;
  if (equal(image.jpeg, latestImage_)) return;  // taking a screenshot can cause the same image again
  latestImage_ = image.jpeg;
  ++imageCount_;
  scheduleScreenshot(++countSinceRest_ > 1);
  showImage(image.jpeg);
}

// Decodes one image at a time. Of those that arrive meanwhile, only the last one is drawn.
void PageImages::showImage(const String& jpeg) {
  static auto& queue = *new Ref<DispatchQueue>(make<DispatchQueue>("images of web pages"));
  waitingImage_ = jpeg;
  if (std::exchange(isDecoding_, true)) return;
  queue->async([weak = Weak<PageImages>(this), jpeg = std::exchange(waitingImage_, nullptr)] {
    auto& text = jpeg->utf8();
    auto bytes = QByteArray::fromBase64(QByteArray::fromRawData(text.data(), qsizetype(text.size())));
    auto image = imageOf(QImage::fromData(bytes, "JPEG"));
    DispatchQueue::mainQueue()->async([weak, image] {
      auto images = weak.get();
      if (!images) return;
      images->isDecoding_ = false;
      auto owner = images->owner_.get();
      if (owner && images->hasPainted_ && images->isVisible_ && image) owner->showPageImage(image);
      if (images->waitingImage_) images->showImage(images->waitingImage_);
    });
  });
}
