// A film's stream: one address for each resolution, of which the one holds that suits the viewer's settings and the
// network. It follows both.
#pragma once
#include "app/Classes/Records/QVDUrlResource.h"
#include "platform/Runtime/Values/Values.h"

class QVDStreamUrlResource : public QVDUrlResource {
  OBJECT(QVDStreamUrlResource, QVDUrlResource)
  PROPERTY(Dictionary, resolutionsUrls, setResolutionsUrls, Copy)  // by QVDMovieQuality
  void resolutionsUrlsChanged();
  OPERATION("resolutionsUrlsChanged", resolutionsUrlsChanged)
  PROPERTY(Ref<NSURL>, downloadedURL, setDownloadedURL)            // where the local file comes from
  PROPERTY(String, downloadedVersion, setDownloadedVersion, Copy)  // the server's mark for it; it may change there

  void forgetDownload();  // there is nothing on this device any more

  void updateRemoteUrl();  // leaves an address that was set where there never were others to choose from
  void setupBindings();    // from here on it follows the settings and the network

  // Addresses that are signed end, and the catalogue names others: of an address that was signed anew, the path stays.
  Ref<NSNumber> qualityOf(const Ref<NSURL>& url) const;         // empty where that isn't known
  Ref<NSURL> urlInQuality(const Ref<NSNumber>& quality) const;  // or else the one that suits the viewer

  bool initWithCoder(NSCoder& coder) override;
  void dealloc() override;

  static Ref<NSNumber> qualityNamed(const String& resolution);  // 480hq; empty for one that isn't supported

 private:
  Ref<NSURL> bestURL() const;
  bool isRemoteURLSelected_ = false;  // the remote address is one of several, and goes with them
};
