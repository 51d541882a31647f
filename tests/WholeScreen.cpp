#include "tests/WholeScreen.h"

#include <gtest/gtest.h>

#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/UIKit/Application/UIApplication.h"

void settle(SteppedClock& clock) {
  auto isQuiet = [] { return !UIApplication::sharedApplication()->networkActivityIndicatorVisible(); };
  // A response may cause further requests, for example for the pictures of a list.
  for (int quietChecks = 0; quietChecks < 3; quietChecks = isQuiet() ? quietChecks + 1 : 0) {
    ASSERT_TRUE(clock.await(isQuiet)) << "requests never end";
    clock.step(0.5);
    UIScreen::mainScreen()->stage()->layoutIfNeeded();
  }
}

void writeScreen(const std::string& pngFile) {
  auto screen = UIScreen::mainScreen();
  ScreenPicture picture(screen->stage(), screen->scale());
  picture.update();
  ASSERT_TRUE(picture.pixels().save(QString::fromStdString(pngFile), "PNG")) << pngFile;
}
