/*
 * Checks how an object built on QWUserDefaults mirrors its properties into the standard
 * NSUserDefaults. A small settings class is created, changed through its setters or its
 * collection, and compared with what the store then holds under prefixed keys. A second instance,
 * or one made after the store was filled by hand, shows what is read back at creation.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/Settings/QWUserDefaults.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

class ViewerSettings : public QWUserDefaults {
  OBJECT(ViewerSettings, QWUserDefaults)
  PROPERTY(String, language, setLanguage, Copy)
  PROPERTY(bool, subtitles, setSubtitles)
  PROPERTY(int, quality, setQuality)
  PROPERTY(Ref<QWArrayCollection>, genres, setGenres)
  void postInit() override {
    super::postInit();
    // A fallback set during creation: it isn't written to the store, and a 3 from the
    // application's defaults still wins over it.
    setQuality(1);
  }
  void languageChanged() { ++changes; }
  OPERATION("languageChanged", languageChanged)
  int changes = 0;
};
IMPLEMENT(ViewerSettings)

Object stored(const char* name) {
  // Keys join the class name and the property name, so "quality" is looked up as
  // "ViewerSettings_quality".
  return NSUserDefaults::standardUserDefaults()->objectForKey(std::string("ViewerSettings_") + name);
}
void store(const char* name, const Object& value) {
  NSUserDefaults::standardUserDefaults()->setObjectForKey(value, std::string("ViewerSettings_") + name);
}

TEST(Settings, StoreEveryChangeAtOnce) {
  Home home;
  auto settings = make<ViewerSettings>();
  EXPECT_EQ(settings->quality(), 1);
  EXPECT_FALSE(stored("quality"));
  settings->setLanguage("fr");
  settings->setSubtitles(true);
  // Changes the collection in place without calling setGenres, so storing depends on the
  // collection itself being observed.
  settings->genres()->addObject("drama");
  EXPECT_EQ(settings->changes, 1);
  EXPECT_TRUE(equal(stored("language"), "fr"));
  EXPECT_TRUE(equal(stored("subtitles"), box(1)));
  EXPECT_TRUE(equal(stored("genres"), arrayOf("drama")));

  // Observation has to move to the new collection, or the "drama" added next would not reach the
  // store.
  settings->setGenres(make<QWArrayCollection>(arrayOf("comedy")));
  settings->genres()->addObject("drama");
  EXPECT_TRUE(equal(stored("genres"), arrayOf("comedy", "drama")));
  settings->genres()->removeObjectAtIndex(0);

  auto next = make<ViewerSettings>();
  EXPECT_TRUE(equal(next->language(), "fr"));
  EXPECT_TRUE(next->subtitles());
  // Null removes the stored entry instead of storing an empty value.
  next->setLanguage(nullptr);
  EXPECT_FALSE(stored("language"));
  Log log;
  // A number is refused with a log message, and the stored list keeps the "drama" left by the
  // first instance.
  next->genres()->addObject(box(7));
  EXPECT_TRUE(log.has("We only support collection of NSString in QWUserDefaults"));
  EXPECT_TRUE(equal(stored("genres"), arrayOf("drama")));
}

TEST(Settings, PreferStoredValuesToTheApplicationsDefaults) {
  Home home;
  Folder folder;
  folder.write("ViewerSettings.plist",
               "<plist><dict><key>language</key><string>en</string><key>quality</key><integer>3</integer>"
               "<key>genres</key><array><string>drama</string><string>comedy</string></array></dict></plist>");
  NSBundle::setMainBundle(NSBundle::bundleWithPath(folder.path));
  // A string can't fill an int property, so quality falls back to the 3 in the plist.
  store("quality", "best");
  store("language", "fr");
  store("genres", arrayOf("comedy", 7, "western"));
  Log log;
  auto settings = make<ViewerSettings>();
  NSBundle::setMainBundle(nullptr);
  EXPECT_TRUE(equal(settings->language(), "fr"));
  EXPECT_EQ(settings->quality(), 3);
  EXPECT_TRUE(log.has("ViewerSettings.quality does not take NSString"));
  EXPECT_TRUE(log.has("stored value of genres contains 7, which isn't a string"));
  // The plist's genres come first, followed by stored ones not yet present: "comedy" is a
  // duplicate, 7 is dropped, "western" is appended.
  EXPECT_TRUE(equal(settings->genres()->allObjects(), arrayOf("drama", "comedy", "western")));
}

TEST(Settings, CanStopStoringChanges) {
  Home home;
  auto settings = make<ViewerSettings>();
  settings->setLanguage("fr");
  settings->unobserveAllProperties();
  settings->setLanguage("de");
  // Released before the check, so that a write during teardown would show up too.
  settings = nullptr;
  EXPECT_TRUE(equal(stored("language"), "fr"));
}

}  // namespace
