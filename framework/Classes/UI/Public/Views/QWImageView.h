// Shows the picture behind an address. Until it is there, a default image and a spinner take its place; a picture that
// had to be fetched fades in over them, one from a file or a cache is there at once.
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

  // The address that it has already changes nothing, also when nothing came from there: reload tries once more.
  ACCESSORS(Ref<NSURL>, imageURL, setImageURL)
  void loadImageWithContentOfURL(const Ref<NSURL>& url) { setImageURL(url); }
  void reload();
  void cancel();
  void reset();  // shows nothing, and loads nothing
  PROPERTY(Weak<QWImageViewDelegate>, delegate, setDelegate)

  READONLY(Ref<UIImage>, image)
  void setImageUpdateViewsAnimated(const Ref<UIImage>& image, bool update, bool animated);
  ACCESSORS(Ref<UIImage>, defaultImage, setDefaultImage)  // while there is no other
  ACCESSORS(UIViewContentMode, imageViewContentMode, setImageViewContentMode)
  ACCESSORS(QWImageViewSpinnerStyle, spinnerStyle, setSpinnerStyle)
  PROPERTY(double, fadeInDuration, setFadeInDuration)  // only kept: every picture takes as long

  // Shown through a button, so that it can be tapped.
  ACCESSORS(bool, interactive, setInteractive)

  // What it consists of. Most of it is made when it is needed, and lies in here only while it shows something.
  READONLY(Ref<UIImageView>, imageView)
  READONLY(Ref<UIButton>, button)
  READONLY(Ref<UIView>, defaultImageView)  // an image view, or a button
  READONLY(Ref<UIActivityIndicatorView>, activityIndicator)
  READONLY(Ref<QWImageLoader>, imageLoader)  // of the last load, unless that was cancelled or failed

  void imageLoaderDidLoadImageCached(const Ref<QWImageLoader>& loader, const Ref<UIImage>& image, bool cached) override;
  void imageLoaderDidFailWithError(const Ref<QWImageLoader>& loader, const Ref<NSError>& error) override;

 private:
  void updateViews(bool animated);
  void showLoading();
  void showDefaultImage();
  void showImage(bool animated);
  void addDefaultImageView();
  void removeImageViews();
  void removeAllButImage();
  void addFillingSubview(const Ref<UIView>& view);

  uint64_t updateCount_ = 0;  // tells the end of a fade whether anything has changed since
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

// Binds taps, whatever the event: on the button, and on the default image where that is a button by now.
void bindEventWithBlock(const Ref<QWImageView>& view, UIControlEvents event, std::function<void()> block);
void bindEventTargetAction(const Ref<QWImageView>& view, UIControlEvents event, const Object& target, Selector action);
