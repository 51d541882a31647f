#include "framework/Classes/Network/QWImageLoader.h"

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Graphics/UIImage.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Device/UIScreen.h"

IMPLEMENT(QWImageLoader)

void QWImageLoader::dealloc() {
  cancel();
  super::dealloc();
}
void QWImageLoader::cancel() {
  if (auto request = this->request()) request->cancel();
  setRequest(nullptr);
}

static Ref<NSError> errorWith(QWImageLoaderErrorCode code, const char* description) {
  return make<NSError>(QWImageLoaderErrorDomain, code,
                       dictionaryOf({{NSLocalizedDescriptionKey, QWLocalizedStringWithString(description)}}));
}

static Ref<UIImage> atScaleOfScreen(const Ref<UIImage>& image) {
  auto scale = UIScreen::mainScreen()->scale();
  if (!image || image->scale() == scale) return image;
  return UIImage::imageWithCGImageScaleOrientation(image->CGImage(), scale, image->imageOrientation());
}
// Creates an image from a response without an image type, because many file servers send all files as plain binary
// data.
static Object imageFromUntypedData(const Object& answer) {
  auto bytes = as<NSData>(answer);
  return bytes ? atScaleOfScreen(UIImage::imageForScreenWithData(bytes)) : nullptr;
}

void QWImageLoader::loadImageWithContentOfURL(const Ref<NSURL>& url) {
  cancel();
  setImageURL(url);
  if (!url) return;
  if (url->isFileURL()) return loadImageFile(url);
  auto scheme = url->scheme();
  if (!equal(scheme, "http") && !equal(scheme, "https")) return;
  auto loaded = [loader = Weak<QWImageLoader>(this)](const Object& value, const Ref<NSHTTPURLResponse>&,
                                                     const Ref<NSError>& error) {
    auto self = loader.get();
    if (!self) return;
    auto connection = self->request() ? self->request()->connection() : nullptr;
    bool cached = !connection || connection->isFromCache();
    self->setRequest(nullptr);  // because the completion may start the next load
    self->didReceiveValueErrorCached(value, error, cached);
  };
  setRequest(QWWebRequest::scheduledRequest(url, imageFromUntypedData, loaded));
}

void QWImageLoader::loadImageFile(const Ref<NSURL>& url) {
  if (!NSFileManager::defaultManager()->fileExistsAtPath(url->path())) {
    KeepAlive alive(this);
    reportError(errorWith(QWImageLoaderErrorNoFile, "Could not find image file on disk"));
    return QWDebugLog(self(), "Could not find image file on disk %@", url);
  }
  auto image = atScaleOfScreen(UIImage::imageWithContentsOfFile(url->path()));
  if (image) didReceiveValueErrorCached(image, nullptr, true);
}

void QWImageLoader::didReceiveValueErrorCached(const Object& value, const Ref<NSError>& error, bool cached) {
  auto image = as<UIImage>(value);
  if (!image) return reportError(error ? error : errorWith(QWImageLoaderErrorNoImage, "Did not receive an image"));
  KeepAlive alive(this);
  if (auto completion = completionBlock()) completion(this, image, cached);
  if (auto delegate = this->delegate()) delegate->imageLoaderDidLoadImageCached(this, image, cached);
}
void QWImageLoader::reportError(const Ref<NSError>& error) {
  KeepAlive alive(this);
  if (auto block = errorBlock()) block(this, error);
  if (auto delegate = this->delegate()) delegate->imageLoaderDidFailWithError(this, error);
}
