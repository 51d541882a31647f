// Shows a web page as images that the browser sends.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class UIColor;

class PageImages : public WebPagePart {
  OBJECT(PageImages, WebPagePart)
  struct Appearance {
    CGSize size;
    double scale;                  // of the images; must be set before the first load
    bool fitsPage;                 // scales down pages that aren't made for small screens
    Ref<UIColor> backgroundColor;  // of pages that set none; null for white
    bool operator==(const Appearance&) const = default;
  };
  void setAppearance(const Appearance& appearance);
  void setVisible(bool isVisible);  // the browser sends images only while the page is visible

  void takeScreenshot();
  OPERATION("takeScreenshot", takeScreenshot)

  void windowWillOpen() override;
  void pageDidChange() override;
  void pageDidEnd(const Ref<NSError>&) override;
  void pageDidPaint() override;
  void imageDidArrive(const PageImage& image) override;

 private:
  void applySizeAndBackground();
  void applyVisibility();
  void scheduleScreenshot(bool mayBeOutdated);
  void showImage(const String& jpeg);

  std::optional<Appearance> appearance_;
  bool isVisible_ = false;
  String latestImage_, waitingImage_;  // as Base64; `waitingImage_` is drawn after the one that is being decoded
  double latestTime_ = 0;              // older images are ignored; in seconds since 1970
  uint64_t imageCount_ = 0;
  int countSinceRest_ = 0;   // number of images since the page last came to rest
  bool hasPainted_ = false;  // whether the current page has painted something
  bool mayBeOutdated_ = false, isTakingScreenshot_ = false, isDecoding_ = false;
};
