#include "app/Classes/QVDFilmView.h"

#include "app/Classes/Classes-iPad/ZUVOdeDelegateMessageHandler.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+ImageEffects.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QVDFilmView)

void QVDFilmView::init(CGRect frame) {
  super::init(frame);
  auto center = NSNotificationCenter::defaultCenter();
  center->addObserverSelectorNameObject(this, "loadMissingPicture", kNetworkReachabilityChangedNotification, nullptr);
  center->addObserverSelectorNameObject(this, "loadMissingPicture", UIApplicationWillEnterForegroundNotification,
                                        nullptr);
}

template <class V>
Ref<V> QVDFilmView::named(const char* name) {
  return as<V>(viewWithName(this, name));
}

Ref<QVDMovie> QVDFilmView::movie() const { return movie_; }
void QVDFilmView::setMovie(Ref<QVDMovie> movie) {
  write<Retain>(movie_, movie, "movie");
  for (auto& [name, text] :
       {std::pair{"title", movie ? movie->title() : nullptr}, std::pair{"about", movie ? movie->excerpt() : nullptr}})
    if (auto label = named<UILabel>(name)) label->setText(text);
  if (auto shade = named<UIView>("shade")) shade->setHidden(!movie || !movie->title());
  if (auto ground = named<UIImageView>("ground")) ground->setImage(nullptr);
  auto still = named<QWImageView>("still");
  if (!still) return;
  still->reset();
  still->setDelegate(this);
  if (movie) still->setImageURL(movie->bigThumbnailURL()->url());
}
void QVDFilmView::loadMissingPicture() {
  auto reachability = ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability();
  if (reachability->currentReachabilityStatus() == NotReachable) return;
  auto still = named<QWImageView>("still");
  if (movie_ && still && !still->image()) still->reload();
}

// Small: nobody sees more of it, and it is made in a moment.
static Ref<UIImage> blurredGround(const Ref<UIImage>& image) {
  auto small = scaleImageToFitSize(image, {64, 64});
  return applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(small, 2, UIColor::colorWithWhiteAlpha(0, 0.35),
                                                                    1.2, nullptr);
}
void QVDFilmView::imageViewDidLoadImageCached(const Ref<QWImageView>&, const Ref<UIImage>& image, bool cached) {
  auto ground = named<UIImageView>("ground");
  if (!ground) return;
  ground->setImage(blurredGround(image));
  if (cached) return;
  ground->setAlpha(0);
  UIView::animateWithDurationAnimations(0.3, [&] { ground->setAlpha(1); });
}

void fetchPictureInAdvance(const Ref<QVDMovie>& movie) {
  static auto& loader = *new Ref<QWImageLoader>(make<QWImageLoader>());
  if (movie) loader->loadImageWithContentOfURL(movie->bigThumbnailURL()->url());
}
