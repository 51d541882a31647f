// Loads and shows the image at a URL. Meanwhile it shows a default image and a spinner. Downloaded images fade in,
// while images from a file or a cache appear at once.
#pragma once
#include "framework/Classes/Network/QWImageLoader.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

class QWImageView;

class QWImageViewDelegate {
 public:
  virtual void imageViewDidLoadImageCached(const Ref<QWImageView>&, const Ref<UIImage>&, bool /*cached*/) {}
  virtual void imageViewDidFailLoadWithError(const Ref<QWImageView>&, const Ref<NSError>&) {}

 protected:
  ~QWImageViewDelegate() = default;
};

enum QWImageViewSpinnerStyle : int64_t {
  QWImageViewSpinnerStyleWhiteLarge,
  QWImageViewSpinnerStyleWhite,
  QWImageViewSpinnerStyleGray,
  QWImageViewSpinnerStyleNone
};

class QWImageView : public UIView, public QWImageLoaderDelegate {
  OBJECT(QWImageView, UIView)
  void init(CGRect frame) override;
  void dealloc() override;

  // Setting the same URL again does nothing, even if the image couldn't be loaded. Call `reload` to try again.
  ACCESSORS(Ref<NSURL>, imageURL, setImageURL)
  void loadImageWithContentOfURL(const Ref<NSURL>& url) { setImageURL(url); }
  void reload();
  void cancel();
  void reset();  // removes the image and stops loading
  PROPERTY(Weak<QWImageViewDelegate>, delegate, setDelegate)

  READONLY(Ref<UIImage>, image)
  void setImageUpdateViewsAnimated(const Ref<UIImage>& image, bool update, bool animated);
  ACCESSORS(Ref<UIImage>, defaultImage, setDefaultImage)  // shown while there is no other image
  ACCESSORS(UIViewContentMode, imageViewContentMode, setImageViewContentMode)
  ACCESSORS(QWImageViewSpinnerStyle, spinnerStyle, setSpinnerStyle)
  PROPERTY(double, fadeInDuration, setFadeInDuration)  // has no effect, all images fade in equally fast

  // Shows the image in a button, so that it can be tapped.
  ACCESSORS(bool, interactive, setInteractive)

  // The subviews. Most of them are created when they are first needed, and are only added while they are visible.
  READONLY(Ref<UIImageView>, imageView)
  READONLY(Ref<UIButton>, button)
  READONLY(Ref<UIView>, defaultImageView)  // an image view, or a button if `interactive` is set
  READONLY(Ref<UIActivityIndicatorView>, activityIndicator)
  // The loader of the last load, or null if that load was cancelled or failed.
  READONLY(Ref<QWImageLoader>, imageLoader)

  void imageLoaderDidLoadImageCached(const Ref<QWImageLoader>& loader, const Ref<UIImage>& image, bool cached) override;
  void imageLoaderDidFailWithError(const Ref<QWImageLoader>& loader, const Ref<NSError>& error) override;

 private:
  void updateViews(bool animated);
  void showLoadingViews();
  void showDefaultImage();
  void showImage(bool animated);
  void addDefaultImageView();
  void removeImageViews();
  void removeViewsExceptImage();
  void addFillingSubview(const Ref<UIView>& view);

  uint64_t updateCount_ = 0;  // lets the end of a fade detect that the views have changed since it started
  Ref<QWImageLoader> imageLoader_;
  Ref<NSURL> imageURL_;
  Ref<UIImage> defaultImage_;
  Ref<UIView> defaultImageView_;
  Ref<UIActivityIndicatorView> activityIndicator_;
  QWImageViewSpinnerStyle spinnerStyle_ = QWImageViewSpinnerStyleNone;
  Ref<UIImageView> imageView_;
  Ref<UIButton> button_;
  bool interactive_ = false;
};

// Run an action when the image is tapped, whatever `event` is. `interactive` must already be set. Taps on the default
// image only run the action if that image is already shown in a button.
void bindEventWithBlock(const Ref<QWImageView>& view, UIControlEvents event, std::function<void()> block);
void bindEventTargetAction(const Ref<QWImageView>& view, UIControlEvents event, const Object& target, Selector action);
