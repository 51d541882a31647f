// Shows the device's screen in a window of the desktop. The window opens with the size of the device's screen, or less
// if the desktop is too small. The user can resize it. Without a display, the same pixels are drawn off screen.
#pragma once
#include <QBackingStore>
#include <QWindow>

#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Desktop/DesktopFingers.h"
#include "platform/UIKit/Desktop/DesktopInputMethod.h"
#include "platform/UIKit/Desktop/DesktopKeys.h"
#include "platform/UIKit/Desktop/DesktopSleepInhibitor.h"

class DesktopWindow : public QWindow {
 public:
  DesktopWindow();
  ~DesktopWindow() override;
  static DesktopWindow* current();

  const QImage& pixels() const { return picture_->pixels(); }
  double lastChange() const { return lastChange_; }  // when any pixel last changed, in media time

 protected:
  void exposeEvent(QExposeEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  bool event(QEvent* event) override;

 private:
  void setTitleAndIcon();
  bool isMaximizedOrFullScreen() const;
  void resizeToScreen();
  void fitScreenToWindow();
  void rememberZoom();
  void updateCursor();
  void syncWithScreen();
  void copyPixelsToWindow(const QRegion& pixels);

  QBackingStore backing_;
  std::unique_ptr<ScreenPicture> picture_;
  ScreenPlacement placement_;
  DesktopFingers fingers_{placement_};
  DesktopKeys keys_{*this};
  DesktopInputMethod inputMethod_{*this, placement_};
  DesktopSleepInhibitor sleepInhibitor_;
  NSRunLoop::PassCallback passCallback_;
  double pixelRatio_ = 1;  // the window's device pixel ratio, which depends on the monitor
  // The size that the program has chosen for the current orientation. While the window is maximized, it is only stored.
  // Any other size counts as chosen by the user, even if the desktop has forced it.
  QSize requestedSize_;
  // The zoom that the user has chosen, and its value when `requestedSize_` was set.
  double zoom_ = 1, requestedZoom_ = 1;
  bool isResized_ = false;  // the window was resized in this pass of the run loop
  // The device was rotated while the window was maximized or in full screen, so the window is resized afterwards.
  bool mustResizeLater_ = false;
  double lastChange_ = 0;
  bool isNetworkActive_ = false;
  double networkActiveSince_ = 0;
  double lastPointerUse_ = 0;  // when the mouse or touchpad was last used
};
