// Loads one image at a time from a file or from the web. Starting another load cancels the previous one.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"

class QWImageLoader;
class UIImage;

class QWImageLoaderDelegate {
 public:
  // `cached` is true if the image was not loaded over the network.
  virtual void imageLoaderDidLoadImageCached(const Ref<QWImageLoader>&, const Ref<UIImage>&, bool /*cached*/) {}
  virtual void imageLoaderDidFailWithError(const Ref<QWImageLoader>&, const Ref<NSError>&) {}

 protected:
  ~QWImageLoaderDelegate() = default;
};

inline constexpr char QWImageLoaderErrorDomain[] = "QWImageLoaderErrorDomain";
enum QWImageLoaderErrorCode : int64_t { QWImageLoaderErrorNoImage, QWImageLoaderErrorNoFile };

using QWImageLoaderCompletionBlock = std::function<void(const Ref<QWImageLoader>&, const Ref<UIImage>&, bool cached)>;
using QWImageLoaderErrorBlock = std::function<void(const Ref<QWImageLoader>&, const Ref<NSError>&)>;

class QWImageLoader : public NSObject {
  OBJECT(QWImageLoader, NSObject)
  void init() override {}
  void init(const Ref<QWImageLoaderDelegate>& delegate) { setDelegate(delegate); }
  void dealloc() override;

  void loadImageWithContentOfURL(const Ref<NSURL>& url);
  void cancel();  // doesn't call the blocks or the delegate

  PROPERTY(Weak<QWImageLoaderDelegate>, delegate, setDelegate)
  PROPERTY(QWImageLoaderCompletionBlock, completionBlock, setCompletionBlock)  // called before the delegate
  PROPERTY(QWImageLoaderErrorBlock, errorBlock, setErrorBlock)
  PROPERTY(Ref<NSURL>, imageURL, setImageURL)       // of the last load
  PROPERTY(Ref<QWWebRequest>, request, setRequest)  // null if no image is being loaded from the web

  void didReceiveValueErrorCached(const Object& value, const Ref<NSError>& error, bool cached);

 private:
  void loadImageFile(const Ref<NSURL>& url);
  void reportError(const Ref<NSError>& error);
};
