#include "app/Classes/Films/QVDPictureView.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Films/PictureCache.h"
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

void QVDPictureView::showText(const char* name, const String& text) {
  auto label = named<UILabel>(name);
  if (!label) return;
  label->setHidden(!text || !text->length());
  if (!equal(label->text(), text)) label->setText(text);
}

void QVDPictureView::showPicture(const Ref<NSURL>& url) {
  auto still = named<QWImageView>("still");
  if (!still) return;
  bool isSame = equal(pictureURL_, url);
  if (isSame && (still->image() || still->imageLoader())) return;
  if (auto ground = named<UIImageView>("ground")) ground->setImage(nullptr);
  lastSize_ = {};
  still->setDelegate(this);
  pictureURL_ = url;
  if (url && !url->isFileURL() && !ZUVOdeDelegateMessageHandler::isOnline())
    showCachedPicture(*still);
  else
    loadPicture(*still);
}
// Shows the cached picture until the response arrives. The catalogue may have a newer picture by then.
void QVDPictureView::loadPicture(QWImageView& still) {
  equal(still.imageURL(), pictureURL_) ? still.reload() : still.setImageURL(pictureURL_);
  auto cached = still.image() ? nullptr : PictureCache::pictureFrom(pictureURL_);
  if (!cached) return;
  still.setImageUpdateViewsAnimated(cached, true, false);
  updateBlurredGround(true);
}
// Shows the picture from the web cache. Without a network, a request would be paused and cause an alert.
void QVDPictureView::showCachedPicture(QWImageView& still) {
  still.setImageURL(nullptr);
  auto response = NSURLCache::sharedURLCache()->cachedResponseForRequest(make<NSURLRequest>(pictureURL_));
  auto image = response ? UIImage::imageForScreenWithData(response->data()) : nullptr;
  still.setImageUpdateViewsAnimated(image, true, false);
  if (image) imageViewDidLoadImageCached(&still, image, true);
}
void QVDPictureView::loadMissingPicture() {
  auto still = named<QWImageView>("still");
  if (!ZUVOdeDelegateMessageHandler::isOnline() || !still || !pictureURL_ || still->image()) return;
  loadPicture(*still);
}

// ---- the ground

void QVDPictureView::imageViewDidLoadImageCached(const Ref<QWImageView>&, const Ref<UIImage>& image, bool cached) {
  PictureCache::store(image, pictureURL_);
  updateBlurredGround(cached);
}
void QVDPictureView::updateBlurredGround(bool atOnce) {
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
  if (still && ground) resizePicture(*still, *ground);
  super::layoutSubviews();
}

// Returns a blurred copy of the picture to lie above it. It is transparent where the picture is visible, and becomes
// opaque towards the picture's end. A low resolution is enough for a blurred image, and fast to draw.
static Ref<UIImage> makeGround(const Ref<UIImage>& picture, CGSize shown, CGSize viewSize) {
  constexpr CGFloat width = 48, fade = 0.35;
  CGSize size{width, std::max(1.0, std::round(width * viewSize.height / viewSize.width))};
  auto blurred = applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(
      imageThatFitsCrop(picture, size, true), 8, UIColor::colorWithWhiteAlpha(0, 0.35), 1.2, nullptr);
  bool endsBelow = shown.height < viewSize.height;
  CGPoint end{endsBelow ? 0 : size.width * shown.width / viewSize.width,
              endsBelow ? size.height * shown.height / viewSize.height : 0};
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
// Enlarges the picture until it fills the view, or until a quarter of it is cut off. The ground covers the rest.
void QVDPictureView::resizePicture(QWImageView& still, UIImageView& ground) {
  constexpr double leastVisiblePart = 0.75;
  auto viewSize = bounds().size;
  auto picture = still.image();
  if (viewSize == lastSize_ && picture == lastPicture_) return;
  lastSize_ = viewSize;
  lastPicture_ = picture;
  ground.setImage(nullptr);
  if (!picture || !viewSize.width || !viewSize.height) return layoutBox(still).setFixedSize(viewSize);
  auto size = picture->size();
  auto scale = std::min(viewSize.width / size.width, viewSize.height / size.height) / leastVisiblePart;
  CGSize shown{std::min(viewSize.width, size.width * scale), std::min(viewSize.height, size.height * scale)};
  layoutBox(still).setFixedSize(shown);
  if (shown != viewSize) ground.setImage(makeGround(picture, shown, viewSize));
}
