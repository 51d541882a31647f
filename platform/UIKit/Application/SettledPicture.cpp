/*
 * Saves a picture of the window once its content has stopped changing, then ends the program. The
 * object looks at the window ten times a second through delayed selectors on the run loop, and the
 * exit status tells whether the file was written.
 */
#include "platform/UIKit/Application/SettledPicture.h"

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSString.h"
#include "platform/UIKit/Application/DesktopWindow.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(SettledPicture)

void SettledPicture::writeToFile(const String& path) {
  auto picture = make<SettledPicture>();
  picture->path_ = path->utf8();
  picture->begin_ = CACurrentMediaTime();
  picture->lookLater();
}
void SettledPicture::lookLater() { performSelectorWithObjectAfterDelay(this, "look", nullptr, 0.1); }

void SettledPicture::look() {
  constexpr double still = 0.5, patience = 10;
  double now = CACurrentMediaTime();
  auto window = DesktopWindow::current();
  // A window that last changed at 3.0 s is saved at the first look from 3.5 s on. After 10 s the
  // wait ends even if the window still changes; without a window, that counts as a failure.
  if (now - begin_ < patience && (!window || !window->lastChange() || now - window->lastChange() < still))
    return lookLater();
  bool written = window && window->pixels().save(QString::fromStdString(path_), "PNG");
  if (!written) logLine("The picture could not be written to " + path_);
  UIApplication::sharedApplication()->terminate(written ? 0 : 1);
}
