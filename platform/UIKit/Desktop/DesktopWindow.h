// The device's screen as a window of the desktop, as large as there is room for it. Without a display the same pixels
// are drawn off screen.
#pragma once
#include <QBackingStore>
#include <QWindow>

#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Desktop/DesktopFingers.h"
#include "platform/UIKit/Desktop/DesktopKeys.h"
#include "platform/UIKit/Desktop/DesktopLight.h"
#include "platform/UIKit/Desktop/DesktopTexts.h"

class DesktopWindow : public QWindow {
 public:
  DesktopWindow();
  ~DesktopWindow() override;
  static DesktopWindow* current();

  const QImage& pixels() const { return picture_->pixels(); }
  double lastChange() const { return lastChange_; }  // of any pixel, in media time

 protected:
  void exposeEvent(QExposeEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  bool event(QEvent* event) override;

 private:
  void showNameAndIcon();
  bool fillsDesktop() const;
  void resizeToScreen();
  void resizePicture();
  void rememberZoom();
  void updateCursor();
  void updateContent();
  void flushPixels(const QRegion& pixels);

  QBackingStore backing_;
  std::unique_ptr<ScreenPicture> picture_;
  ScreenPlace place_;
  DesktopFingers fingers_{place_};
  DesktopKeys keys_{*this};
  DesktopTexts texts_{*this, place_};
  DesktopLight light_;
  NSRunLoop::PassCallback passCallback_;
  double pixelRatio_ = 1;                // of the window, on the desktop's screen where it is
  QSize requestedSize_;                  // for the screen as it lies now; any other size is the user's
  double zoom_ = 1, requestedZoom_ = 1;  // as the user has made it; when that size was asked for
  bool isResized_ = false;               // since the end of the last turn of the run loop
  bool mustResizeLater_ = false;         // while it fills the desktop: its own size waits until it has one again
  double lastChange_ = 0;
  bool isActive_ = false;  // the network
  double activeSince_ = 0;
  double lastPointerUse_ = 0;  // when the pointer was last used
};
