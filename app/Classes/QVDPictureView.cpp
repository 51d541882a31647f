#include "app/Classes/QVDPictureView.h"

#include "app/Classes/Classes-iPad/ZUVOdeDelegateMessageHandler.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+ImageEffects.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Web/NSURLCache.h"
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
  still->setDelegate(this);
  picture_ = picture;
  if (picture && !picture->isFileURL() && !ZUVOdeDelegateMessageHandler::isOnline())
    showSeenPicture(*still);
  else
    equal(still->imageURL(), picture) ? still->reload() : still->setImageURL(picture);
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
  equal(still->imageURL(), picture_) ? still->reload() : still->setImageURL(picture_);
}

// Small: nobody sees more of it, and it is made in a moment.
static Ref<UIImage> blurredGround(const Ref<UIImage>& image) {
  auto small = scaleImageToFitSize(image, {64, 64});
  return applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(small, 2, UIColor::colorWithWhiteAlpha(0, 0.35),
                                                                    1.2, nullptr);
}
void QVDPictureView::imageViewDidLoadImageCached(const Ref<QWImageView>&, const Ref<UIImage>& image, bool cached) {
  auto ground = named<UIImageView>("ground");
  if (!ground) return;
  ground->setImage(blurredGround(image));
  if (cached) return;
  ground->setAlpha(0);
  UIView::animateWithDurationAnimations(0.3, [&] { ground->setAlpha(1); });
}
