// The application's state during one test: a separate home folder, settings, a library, and a network whose status the
// test controls.
#pragma once
#include <gtest/gtest.h>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Library/QVDDocument.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

class Viewer : public testing::Test {
 protected:
  Viewer() {
    NetworkReachability::setStatus(ReachableViaWiFi);
    restart();
  }
  ~Viewer() override { end(); }

  // Restarts the application with its stored data.
  void restart() {
    end();
    setSharedInstance(QVDUserDefaults::theClass(), make<QVDUserDefaults>());
    setSharedInstance(QVDDocument::theClass(), make<QVDDocument>());
  }
  static Ref<QVDUserDefaults> settings() { return sharedInstance<QVDUserDefaults>(); }
  static Ref<QVDDocument> document() { return QVDDocument::sharedDocument(); }
  static Ref<QVDMovie> film(const String& identifier) {
    auto film = make<QVDMovie>();
    film->setIdentifier(identifier);
    return film;
  }

  Home home;
  SteppedClock clock;
  Log log;

 private:
  static void end() {
    if (auto timer = document()->cleanDownloadsTimer()) timer->invalidate();
    document()->setCleanDownloadsTimer(nullptr);
    setSharedInstance(QVDDocument::theClass(), nullptr);
    setSharedInstance(QVDUserDefaults::theClass(), nullptr);
  }
};
