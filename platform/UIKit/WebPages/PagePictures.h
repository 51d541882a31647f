// How a web page shows itself: the browser sends pictures of it.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class UIColor;

class PagePictures : public WebPagePart {
  OBJECT(PagePictures, WebPagePart)
  struct Look {
    CGSize size;
    double scale;         // of the pictures, from the first load on
    bool fits;            // pages that don't know small screens are shown smaller
    Ref<UIColor> ground;  // of a page that has none; nothing for white
    bool operator==(const Look&) const = default;
  };
  void setLook(const Look& look);
  void setShown(bool isShown);  // they come only while it is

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
  String latest_, next_;   // they come as text
  double latestTime_ = 0;  // when the page looked like the latest one, in seconds since 1970
  uint64_t count_ = 0;
  int recent_ = 0;  // since the page rested
  bool isPainted_ = false, mayLack_ = false, isLooking_ = false, isDrawing_ = false;
};
