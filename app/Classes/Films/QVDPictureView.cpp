#include "app/Classes/Films/QVDPictureView.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Films/KeptPictures.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+ImageEffects.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Web/NSURLCache.h"
#include "platform/Graphics/CGGradient.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QVDPictureView)

void QVDPictureView::init(CGRect frame) {
  super::init(frame);
  auto center = NSNotificationCenter::defaultCenter();
  center->addObserverSelectorNameObject(this, "loadMissingPicture", kNetworkReachabilityChangedNotification, nullptr);
  center->addObserverSelectorNameObject(this, "loadMissingPicture", UIApplicationWillEnterForegroundNotification,
                                        nullptr);
}

// One without a text takes no room.
void QVDPictureView::showText(const char* name, const String& text) {
  auto label = named<UILabel>(name);
  if (!label) return;
  label->setHidden(!text || !text->length());
  if (!equal(label->text(), text)) label->setText(text);
}

void QVDPictureView::showPicture(const Ref<NSURL>& picture) {
  auto still = named<QWImageView>("still");
  if (!still) return;
  bool isKnown = equal(picture_, picture);
  if (isKnown && (still->image() || still->imageLoader())) return;
  if (auto ground = named<UIImageView>("ground")) ground->setImage(nullptr);
  filledRoom_ = {};
  still->setDelegate(this);
  picture_ = picture;
  if (picture && !picture->isFileURL() && !ZUVOdeDelegateMessageHandler::isOnline())
    showSeenPicture(*still);
  else
    loadPicture(*still);
}
// One that is kept shows until the answer comes, which may be another.
void QVDPictureView::loadPicture(QWImageView& still) {
  equal(still.imageURL(), picture_) ? still.reload() : still.setImageURL(picture_);
  auto kept = still.image() ? nullptr : KeptPictures::pictureFrom(picture_);
  if (!kept) return;
  still.setImageUpdateViewsAnimated(kept, true, false);
  showGround(true);
}
// Without a network each question would only bring up a message.
void QVDPictureView::showSeenPicture(QWImageView& still) {
  still.setImageURL(nullptr);
  auto seen = NSURLCache::sharedURLCache()->cachedResponseForRequest(make<NSURLRequest>(picture_));
  auto image = seen ? UIImage::imageForScreenWithData(seen->data()) : nullptr;
  still.setImageUpdateViewsAnimated(image, true, false);
  if (image) imageViewDidLoadImageCached(&still, image, true);
}
void QVDPictureView::loadMissingPicture() {
  auto still = named<QWImageView>("still");
  if (!ZUVOdeDelegateMessageHandler::isOnline() || !still || !picture_ || still->image()) return;
  loadPicture(*still);
}

// ---- the ground

void QVDPictureView::imageViewDidLoadImageCached(const Ref<QWImageView>&, const Ref<UIImage>& image, bool cached) {
  KeptPictures::keep(image, picture_);
  showGround(cached);
}
void QVDPictureView::showGround(bool atOnce) {
  auto ground = named<UIImageView>("ground");
  if (!ground) return;
  setNeedsLayout();
  if (atOnce) return;
  ground->setAlpha(0);
  UIView::animateWithDurationAnimations(0.3, [&] { ground->setAlpha(1); });
}
void QVDPictureView::layoutSubviews() {
  auto still = named<QWImageView>("still");
  auto ground = named<UIImageView>("ground");
  if (still && ground) fillRoom(*still, *ground);
  super::layoutSubviews();
}

// The picture's own colours, blurred: clear up to where it begins to fade, and opaque from its end on. Small, since
// nobody sees more of it, and it is made in a moment.
static Ref<UIImage> groundFor(const Ref<UIImage>& picture, CGSize shown, CGSize room) {
  constexpr CGFloat width = 48, fade = 0.35;
  CGSize size{width, std::max(1.0, std::round(width * room.height / room.width))};
  auto blurred = applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(
      imageThatFitsCrop(picture, size, true), 8, UIColor::colorWithWhiteAlpha(0, 0.35), 1.2, nullptr);
  bool endsBelow = shown.height < room.height;
  CGPoint end{endsBelow ? 0 : size.width * shown.width / room.width,
              endsBelow ? size.height * shown.height / room.height : 0};
  UIGraphicsBeginImageContextWithOptions(size, false, 1);
  auto context = UIGraphicsGetCurrentContext();
  auto shades = CGGradientCreateWithColors(arrayOf(UIColor::clearColor(), UIColor::blackColor()));
  CGContextDrawLinearGradient(context, shades, {end.x * (1 - fade), end.y * (1 - fade)}, end,
                              kCGGradientDrawsAfterEndLocation);
  CGContextSetBlendMode(context, kCGBlendModeSourceIn);
  blurred->drawInRect({{}, size});
  auto ground = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return ground;
}
// The picture grows until a quarter of it is cut off. What it doesn't fill then is left to the ground.
void QVDPictureView::fillRoom(QWImageView& still, UIImageView& ground) {
  constexpr double leastPart = 0.75;
  auto room = bounds().size;
  auto picture = still.image();
  if (room == filledRoom_ && picture == filledWith_) return;
  filledRoom_ = room;
  filledWith_ = picture;
  ground.setImage(nullptr);
  if (!picture || !room.width || !room.height) return layoutBox(still).setFixedSize(room);
  auto size = picture->size();
  auto scale = std::min(room.width / size.width, room.height / size.height) / leastPart;
  CGSize shown{std::min(room.width, size.width * scale), std::min(room.height, size.height * scale)};
  layoutBox(still).setFixedSize(shown);
  if (shown != room) ground.setImage(groundFor(picture, shown, room));
}
