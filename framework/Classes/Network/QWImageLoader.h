// Loads one image at a time, from a file at once or from the web. A new load takes the place of the one before.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"

class QWImageLoader;
class UIImage;

class QWImageLoaderDelegate {
 public:
  // An image that didn't come over the network counts as cached.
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
  void cancel();  // without a report

  PROPERTY(Weak<QWImageLoaderDelegate>, delegate, setDelegate)
  PROPERTY(QWImageLoaderCompletionBlock, completionBlock, setCompletionBlock)  // told before the delegate
  PROPERTY(QWImageLoaderErrorBlock, errorBlock, setErrorBlock)
  PROPERTY(Ref<NSURL>, imageURL, setImageURL)       // of the last load
  PROPERTY(Ref<QWWebRequest>, request, setRequest)  // while an image is on its way

  void didReceiveValueErrorCached(const Object& value, const Ref<NSError>& error, bool cached);

 private:
  void loadImageFile(const Ref<NSURL>& url);
  void reportError(const Ref<NSError>& error);
};
