// Starts the application, and saves the viewer's library when the application enters the background or ends.
#pragma once
#include "platform/UIKit/Application/UIApplication.h"

class FilmTextFetcher;

class QVDApplicationDelegate : public UIResponder, public UIApplicationDelegate {
  OBJECT(QVDApplicationDelegate, UIResponder)
  void init() override;
  PROPERTY(Ref<UIWindow>, window, setWindow)

  bool applicationDidFinishLaunchingWithOptions(Application application, const Dictionary& options) override;
  void applicationDidBecomeActive(Application application) override;
  void applicationDidEnterBackground(Application application) override;
  void applicationWillTerminate(Application application) override;

 protected:
  virtual Ref<UIViewController> firstScreen();

 private:
  void fetchLibraryTexts();

  std::vector<Ref<FilmTextFetcher>> textFetchers_;
};
