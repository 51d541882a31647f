#include "platform/UIKit/Desktop/DelayedScreenshot.h"

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIImage.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Desktop/DesktopWindow.h"

IMPLEMENT(DelayedScreenshot)

void DelayedScreenshot::writeToFile(const String& path) {
  auto picture = make<DelayedScreenshot>();
  picture->path_ = path->utf8();
  picture->startTime_ = CACurrentMediaTime();
  picture->scheduleSettledCheck();
}
void DelayedScreenshot::scheduleSettledCheck() {
  performSelectorWithObjectAfterDelay(this, "writeWhenSettled", nullptr, 0.1);
}

// Returns true until the screen has been drawn, while the network is active, and until half a second after the last
// change of the screen.
static bool isSettling(const DesktopWindow* window) {
  constexpr double still = 0.5;
  return !window || !window->lastChange() || CACurrentMediaTime() - window->lastChange() < still ||
         UIApplication::sharedApplication()->networkActivityIndicatorVisible();
}
void DelayedScreenshot::writeWhenSettled() {
  constexpr double patience = 10;
  auto window = DesktopWindow::current();
  if (CACurrentMediaTime() - startTime_ < patience && isSettling(window)) return scheduleSettledCheck();
  auto picture = window ? UIImagePNGRepresentation(UIImage::imageWithCGImage(imageOf(window->pixels()))) : nullptr;
  bool written = picture && picture->writeToFileAtomically(path_);
  if (!written) logLine("The screenshot could not be written to " + path_);
  UIApplication::sharedApplication()->terminate(written ? 0 : 1);
}
