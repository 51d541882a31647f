// A film's stream, with a URL for each resolution. remoteURL is the one that fits the viewer's settings and the
// network, and is updated when these change.
#pragma once
#include "app/Classes/Records/QVDUrlResource.h"
#include "platform/Runtime/Values/Values.h"

class QVDStreamUrlResource : public QVDUrlResource {
  OBJECT(QVDStreamUrlResource, QVDUrlResource)
  PROPERTY(Dictionary, resolutionsUrls, setResolutionsUrls, Copy)  // by QVDMovieQuality
  void resolutionsUrlsChanged();
  OPERATION("resolutionsUrlsChanged", resolutionsUrlsChanged)
  PROPERTY(Ref<NSURL>, downloadedURL, setDownloadedURL)            // source of the local file
  PROPERTY(String, downloadedVersion, setDownloadedVersion, Copy)  // the ETag or date of that file

  void forgetDownload();  // called when the local file is missing or about to be deleted

  void updateRemoteUrl();  // keeps a URL that was set directly, if there are no resolutions
  void setupBindings();    // starts updating remoteURL when the settings or the network change

  // Signed URLs expire, and the catalogue then returns newly signed ones. Their path stays the same, so it identifies
  // the resolution.
  Ref<NSNumber> qualityOf(const Ref<NSURL>& url) const;         // null if unknown
  Ref<NSURL> urlInQuality(const Ref<NSNumber>& quality) const;  // remoteURL if it has none

  bool initWithCoder(NSCoder& coder) override;
  void dealloc() override;

  static Ref<NSNumber> qualityNamed(const String& resolution);  // for example "480hq"; null if unsupported

 private:
  Ref<NSURL> urlOfBestAllowedQuality() const;
  bool isRemoteURLSelected_ = false;  // remoteURL is one of resolutionsUrls
};
