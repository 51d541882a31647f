/*
 * Shows one of three states: loading, the default image, or the loaded image. `updateViews` picks
 * the state from the image, `imageLoader_` and `defaultImage_`, and the setters and loader
 * callbacks end up there after they have changed one of these. A load starts in `reload`, which
 * discards the previous image and loader, and ends in one of the two loader callbacks.
 * `updateCount_` ties the end of a fade to the state that started it.
 */
#include "framework/Classes/UI/Public/Views/QWImageView.h"

#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"

IMPLEMENT(QWImageView)

static constexpr double fadeDuration = 0.4;
static constexpr auto flexibleSize = UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight;

void QWImageView::init(CGRect frame) {
  UIView::init(frame);
  // Created at once rather than on demand, because this view also stores the current image and
  // content mode, even while it isn't a subview.
  imageView_ = make<UIImageView>(bounds());
  imageView_->setAutoresizingMask(flexibleSize);
  imageView_->setContentMode(UIViewContentModeScaleAspectFit);
  addSubview(imageView_);
}
void QWImageView::dealloc() {
  // Cancels the loader directly. The view's own `cancel` would also rearrange the subviews of an
  // object that is being destroyed.
  if (imageLoader_) imageLoader_->cancel();
  super::dealloc();
}

// ---- loading

Ref<NSURL> QWImageView::imageURL() const { return imageURL_; }
// A null URL removes the image and stops the load, since `reload` returns after its reset.
void QWImageView::setImageURL(Ref<NSURL> url) {
  if (equal(url, imageURL_)) return;
  write<Retain>(imageURL_, url, "imageURL");
  reload();
}
void QWImageView::reload() {
  reset();
  if (!imageURL_) return;
  // The loader is stored before `updateViews`, which shows the loading state only if there is one.
  // The local reference keeps the loader alive during its call, even if `imageLoader_` changes
  // meanwhile.
  auto loader = imageLoader_ = make<QWImageLoader>(this);
  updateViews(true);
  loader->loadImageWithContentOfURL(imageURL_);
}
void QWImageView::reset() {
  // The views aren't updated here because `cancel` does so at its end, when both the image and the
  // loader are gone. Updating earlier would briefly show the loading state again.
  setImageUpdateViewsAnimated(nullptr, false, false);
  cancel();
}
void QWImageView::cancel() {
  // The member is emptied and the delegate removed before the loader is cancelled, so this load
  // can no longer report to the view. An image that is already there stays.
  if (auto loader = std::exchange(imageLoader_, nullptr)) {
    loader->setDelegate(nullptr);
    loader->cancel();
  }
  updateViews(false);
}

void QWImageView::imageLoaderDidLoadImageCached(const Ref<QWImageLoader>&, const Ref<UIImage>& image, bool cached) {
  setImageUpdateViewsAnimated(image, true, !cached);
  if (auto delegate = this->delegate()) delegate->imageViewDidLoadImageCached(this, image, cached);
}
void QWImageView::imageLoaderDidFailWithError(const Ref<QWImageLoader>& loader, const Ref<NSError>& error) {
  // The delegate is told before the reset, so it can still read the failed loader from
  // `imageLoader`, and a new load that it starts isn't thrown away.
  if (auto delegate = this->delegate()) delegate->imageViewDidFailLoadWithError(this, error);
  if (loader == imageLoader_) {  // otherwise the delegate has cancelled or replaced this load
    reset();
    updateViews(true);
  }
  // Takes the URL from the loader, because the delegate may have set another one on the view.
  QWDebugLog(self(), "QWImageView ERROR : Could not fetch image with URL : %@", loader->imageURL());
}

// ---- images and subviews

Ref<UIImageView> QWImageView::imageView() const { return imageView_; }
Ref<UIButton> QWImageView::button() const { return button_; }
Ref<UIView> QWImageView::defaultImageView() const { return defaultImageView_; }
Ref<UIActivityIndicatorView> QWImageView::activityIndicator() const { return activityIndicator_; }
Ref<QWImageLoader> QWImageView::imageLoader() const { return imageLoader_; }

Ref<UIImage> QWImageView::image() const { return imageView_->image(); }
// Setting the image that is already there does nothing, even if `update` is true. Pass false for
// `update` only if the caller updates the views itself, as `reset` does.
void QWImageView::setImageUpdateViewsAnimated(const Ref<UIImage>& image, bool update, bool animated) {
  if (image == this->image()) return;
  imageView_->setImage(image);
  if (button_) button_->setBackgroundImageForState(image, UIControlStateNormal);
  if (update) updateViews(animated);
}

Ref<UIImage> QWImageView::defaultImage() const { return defaultImage_; }
void QWImageView::setDefaultImage(Ref<UIImage> image) {
  write<Retain>(defaultImage_, image, "defaultImage");
  updateViews(true);
}

UIViewContentMode QWImageView::imageViewContentMode() const { return imageView_->contentMode(); }
// The image view holds the mode for the getter and for the button and default view, which copy it
// when they are created later.
void QWImageView::setImageViewContentMode(UIViewContentMode mode) {
  imageView_->setContentMode(mode);
  if (button_) button_->setContentMode(mode);
  if (defaultImageView_) defaultImageView_->setContentMode(mode);
}

QWImageViewSpinnerStyle QWImageView::spinnerStyle() const { return spinnerStyle_; }
void QWImageView::setSpinnerStyle(QWImageViewSpinnerStyle style) {
  write<Retain>(spinnerStyle_, style, "spinnerStyle");
  if (activityIndicator_) activityIndicator_->removeFromSuperview();
  // The first three styles have the same values as those of `UIActivityIndicatorViewStyle`, so the
  // cast works. `QWImageViewSpinnerStyleNone` has no counterpart there and must be caught first.
  activityIndicator_ = style == QWImageViewSpinnerStyleNone
                           ? nullptr
                           : make<UIActivityIndicatorView>(UIActivityIndicatorViewStyle(style));
  updateViews(false);
}
[[maybe_unused]] static const bool described = describe<QWImageView>(
    {{"imageViewContentMode", contentModes},
     {"spinnerStyle",
      LABELS(QWImageViewSpinnerStyle, QWImageViewSpinnerStyleWhiteLarge, QWImageViewSpinnerStyleWhite,
             QWImageViewSpinnerStyleGray, QWImageViewSpinnerStyleNone, UIActivityIndicatorViewStyleWhiteLarge,
             UIActivityIndicatorViewStyleWhite, UIActivityIndicatorViewStyleGray)}});

bool QWImageView::interactive() const { return interactive_; }
void QWImageView::setInteractive(bool interactive) {
  write<Retain>(interactive_, interactive, "interactive");
  // The button is made once and kept when `interactive` is turned off, so actions bound to it are
  // still there when it is turned on again.
  if (interactive && !button_) {
    button_ = UIButton::buttonWithType(UIButtonTypeCustom);
    button_->setContentVerticalAlignment(UIControlContentVerticalAlignmentFill);
    button_->setContentHorizontalAlignment(UIControlContentHorizontalAlignmentFill);
    button_->setContentMode(imageViewContentMode());
    // Catches up with the current image. Later images reach the button through
    // `setImageUpdateViewsAnimated`.
    button_->setBackgroundImageForState(image(), UIControlStateNormal);
  }
  updateViews(false);
}

// ---- choosing the visible subviews

void QWImageView::updateViews(bool animated) {
  // Counts each update, even one that changes nothing, so that the end of an earlier fade no
  // longer removes any views.
  ++updateCount_;
  // The image is tested first because the loader is kept after a successful load. Without an
  // image, a loader or a default image, the empty image view is shown.
  if (!image() && imageLoader_) return showLoadingViews();
  if (!image() && defaultImage_) return showDefaultImage();
  // A view that isn't in another view can't be seen, so it skips the fade.
  showImage(animated && superview());
}

void QWImageView::showLoadingViews() {
  removeImageViews();
  if (defaultImage_)
    addDefaultImageView();
  else if (defaultImageView_)
    defaultImageView_->removeFromSuperview();
  if (!activityIndicator_) return;
  activityIndicator_->setCenter({bounds().size.width / 2, bounds().size.height / 2});
  activityIndicator_->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                                          UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
  activityIndicator_->startAnimating();
  // Added after the default image, so that the spinner lies on top of it.
  addSubview(activityIndicator_);
}
void QWImageView::showDefaultImage() {
  removeViewsExceptImage();
  removeImageViews();
  addDefaultImageView();
}
void QWImageView::showImage(bool animated) {
  Ref<UIView> shown = imageView_;
  // The button exists whenever `interactive_` is set, as `setInteractive` creates it before it
  // updates the views.
  if (interactive_) shown = button_;
  addFillingSubview(shown);
  if (!animated) return removeViewsExceptImage();
  shown->setAlpha(0);
  // Fades the image in while the default image fades out. UIKit would ignore taps during the
  // animation without the option that allows them.
  UIView::animateWithDurationDelayOptionsAnimationsCompletion(
      fadeDuration, 0, UIViewAnimationOptionAllowUserInteraction,
      [&] {
        shown->setAlpha(1);
        if (defaultImageView_) defaultImageView_->setAlpha(0);
      },
      [view = Weak<QWImageView>(this), refresh = updateCount_](bool) {
        // If the fade started at count 5 and a new load has raised the count since, the views now
        // belong to the loading state and must stay.
        auto self = view.get();
        if (self && self->updateCount_ == refresh) self->removeViewsExceptImage();
      });
}

void QWImageView::addFillingSubview(const Ref<UIView>& view) {
  view->setFrame(bounds());
  view->setAutoresizingMask(flexibleSize);
  // For a view that is already a subview, `addSubview` moves it to the front, so the view shown
  // last covers the others.
  addSubview(view);
}
void QWImageView::removeImageViews() {
  imageView_->removeFromSuperview();
  if (button_ && !interactive_) button_->removeFromSuperview();
}
void QWImageView::removeViewsExceptImage() {
  if (defaultImageView_) defaultImageView_->removeFromSuperview();
  if (activityIndicator_) {
    activityIndicator_->stopAnimating();
    activityIndicator_->removeFromSuperview();
  }
  // Of the image view and the button, only the one that matches `interactive_` may stay.
  if (interactive_)
    imageView_->removeFromSuperview();
  else if (button_)
    button_->removeFromSuperview();
}

void QWImageView::addDefaultImageView() {
  // The default view must be a button exactly if `interactive_` is set. The cast gives null for an
  // image view, so a view of the wrong kind is dropped here and replaced below. Actions bound to
  // it go with it.
  if (defaultImageView_ && bool(as<UIButton>(defaultImageView_)) != interactive_) {
    defaultImageView_->removeFromSuperview();
    defaultImageView_ = nullptr;
  }
  if (!defaultImageView_) {
    if (interactive_)
      defaultImageView_ = UIButton::buttonWithType(UIButtonTypeCustom);
    else
      defaultImageView_ = make<UIImageView>();
    defaultImageView_->setContentMode(imageViewContentMode());
  }
  if (auto button = as<UIButton>(defaultImageView_))
    button->setBackgroundImageForState(defaultImage_, UIControlStateNormal);
  else
    as<UIImageView>(defaultImageView_)->setImage(defaultImage_);
  // An earlier fade may have left the view transparent.
  defaultImageView_->setAlpha(1);
  addFillingSubview(defaultImageView_);
}

// ---- bindings

void bindEventWithBlock(const Ref<QWImageView>& view, UIControlEvents, std::function<void()> block) {
  // A tap lands on the first button while the image is shown and on the second while the default
  // image is, so both get the action.
  for (auto& button : {view->button(), as<UIButton>(view->defaultImageView())})
    bindEventWithBlock(button, UIControlEventTouchUpInside, block);
}
void bindEventTargetAction(const Ref<QWImageView>& view, UIControlEvents, const Object& target, Selector action) {
  for (auto& button : {view->button(), as<UIButton>(view->defaultImageView())})
    bindEventTargetAction(button, UIControlEventTouchUpInside, target, action);
}
