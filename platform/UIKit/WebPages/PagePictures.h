// Shows a web page as images that the browser sends.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class UIColor;

class PagePictures : public WebPagePart {
  OBJECT(PagePictures, WebPagePart)
  struct Look {
    CGSize size;
    double scale;         // of the images, fixed at the first load
    bool fits;            // pages that aren't made for small screens are scaled down
    Ref<UIColor> ground;  // background of pages that set none; null for white
    bool operator==(const Look&) const = default;
  };
  void setLook(const Look& look);
  void setShown(bool isShown);  // the browser sends images only while the page is shown

  void look();
  OPERATION("look", look)

  void windowOpens() override;
  void pageArrives() override;
  void pageGoes(const Ref<NSError>&) override;
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  void applyLook();
  void showPictures();
  void handlePaintEvent(const std::string& event);
  void receiveImage(const Dictionary& values);
  void scheduleScreenshot(bool mayLackPictures);
  void draw(const String& data);

  std::optional<Look> look_;
  bool isShown_ = false;
  String latest_, next_;   // images as Base64
  double latestTime_ = 0;  // when the latest image was made, in seconds since 1970
  uint64_t count_ = 0;
  int recent_ = 0;  // number of images since the page last came to rest
  bool isPainted_ = false, mayLack_ = false, isLooking_ = false, isDrawing_ = false;
};
