/*
 * Checks that texts and images follow the chosen language, also while the program runs. The
 * fixture writes string tables into a temporary folder, makes it the main bundle and asks the
 * shared manager for translations. A localized string looks up its text when it is read, so a test
 * can keep one object, change the language, a table or the bundle, and expect the same object to
 * answer differently. The screen tests compare pixels before and after such a change.
 */
#include <gtest/gtest.h>

#include <thread>

#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+QWNSDateConversionsAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedImage.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Layout/QWBoxLayout.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Controls/UISegmentedControl.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Views/UIWindow.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

namespace {

class Localization : public testing::Test {  // a program with texts in English and French
 protected:
  // The manager is fetched before this body runs, so it must pick up the main bundle that is set
  // at the end. French translates "hello" alone, and "both" and "same" stand in two English tables
  // to show which one wins.
  Localization() {
    folder.write("en.lproj/Errors.strings", R"("both" = "second"; "same" = "Same here"; "late" = "Too late";)");
    folder.write("en.lproj/Localizable.strings", R"("hello" = "Hello"; "same" = "same"; "both" = "first";)");
    folder.write("en.lproj/Main.iPad.strings", R"("menu" = "Menu";)");
    folder.write("fr.lproj/Localizable.strings", R"("hello" = "Bonjour";)");
    NSBundle::setMainBundle(NSBundle::bundleWithPath(folder.path));
  }
  // The default value makes a missing translation visible as a question mark.
  std::string translated(const char* key, const char* value = "?") const {
    return manager->localizedStringForKeyValue(key, value)->utf8();
  }

  Log log;
  SteppedClock clock;
  Folder folder;
  Ref<QWLocalizationManager> manager = QWLocalizationManager::sharedManager();
};

TEST_F(Localization, SearchesTheTablesInOrder) {
  EXPECT_EQ(translated("hello"), "Hello");
  // Localizable is searched before Errors, which has "second" for this key.
  EXPECT_EQ(translated("both"), "first");
  EXPECT_EQ(translated("same"), "Same here");  // a translation that equals its key is ignored
  // The given value counts when no table has the key; here Errors has it.
  EXPECT_EQ(translated("late", "later"), "Too late");
  EXPECT_EQ(translated("menu"), "Menu");
  EXPECT_EQ(translated("missing", "instead"), "instead");
}

TEST_F(Localization, CanChangeWhileTheProgramRuns) {
  // These two strings are created once and read again after each change of language.
  String hello = QWLocalizedStringWithString("hello");
  auto byLanguage = stringWithLocalizedStrings(dictionaryOf({{"en", "one"}, {"fr", "un"}}));
  EXPECT_TRUE(equal(hello, "Hello") && equal(byLanguage, "one"));

  manager->setLanguage("fr");
  EXPECT_TRUE(equal(hello, "Bonjour") && equal(byLanguage, "un"));
  // Length and upper case are taken from the current text: "Bonjour" has 7 letters, "Hello" had 5.
  EXPECT_EQ(hello->length(), 7u);
  EXPECT_EQ(hello->uppercaseString()->utf8(), "BONJOUR");
  EXPECT_TRUE(log.has("preferredLang: fr"));
  EXPECT_TRUE(manager->localizedBundle()->bundlePath()->hasSuffix("fr.lproj"));
  // Names of months follow the chosen language, too.
  EXPECT_EQ(stringWithDateFormat(make<NSDate>(1425738125), "MMMM")->utf8(), "mars");

  clock.step(1);
  manager->setLanguage("en");  // restarts the refresh period of two seconds
  // The time is now 2.5. The period of the first change would have ended at 2, that of the second
  // lasts until 3.
  clock.step(1.5);
  EXPECT_TRUE(manager->needsLiveUpdateRefresh());
  clock.step(0.5);
  EXPECT_FALSE(manager->needsLiveUpdateRefresh());
  EXPECT_TRUE(equal(hello, "Hello"));

  // Choosing the current language again must neither log anything nor start a new refresh period.
  log.lines.clear();
  manager->setLanguage("en");
  EXPECT_TRUE(log.lines.empty() && !manager->needsLiveUpdateRefresh());
}

TEST_F(Localization, CanChangeWhileOtherThreadsSearchForImages) {
  std::atomic<bool> isOver = false;
  // Searches without a pause while the main thread replaces the bundle. There is no such image, so
  // anything found would be wrong.
  std::thread reader([&] {
    while (!isOver) EXPECT_FALSE(QWLocalizedImageNamed("none"));
  });
  for (int i = 0; i < 3000; ++i) manager->reloadBundleAtPath(folder.path);
  // Must come before the join, since the reader loops until the flag is set and would be waited
  // for without end.
  isOver = true;
  reader.join();
}

// Sets its text whenever it is about to appear and counts these calls, so a test can tell that the
// screen was reloaded, and how often.
class GreetingController : public UIViewController {
  OBJECT(GreetingController, UIViewController)
  void viewDidLoad() override {
    super::viewDidLoad();
    view()->setBackgroundColor(UIColor::whiteColor());
    label = make<UILabel>(CGRect{{20, 20}, {200, 40}});
    view()->addSubview(label);
  }
  void viewWillAppear(bool animated) override {
    super::viewWillAppear(animated);
    label->setText(QWLocalizedStringWithString("hello"));
    ++appearances;
  }
  Ref<UILabel> label;
  int appearances = 0;
};
IMPLEMENT(GreetingController)

TEST_F(Localization, UpdatesTheScreen) {
  auto greeting = make<GreetingController>();
  auto window = make<UIWindow>(CGRect{{0, 0}, {320, 480}});
  window->setRootViewController(greeting);
  window->makeKeyAndVisible();
  ScreenPicture picture(UIScreen::mainScreen()->stage(), 1);
  // Changes the language, waits until the controller has appeared again and returns the pixels.
  // Exactly one further appearance is allowed, so a screen that is reloaded twice fails.
  auto shownIn = [&](const char* language) {
    int before = greeting->appearances;
    manager->setLanguage(language);
    clock.await([&] { return greeting->appearances > before; });  // the screen is reloaded on another thread
    EXPECT_EQ(greeting->appearances, before + 1) << language;
    picture.update();
    // The same picture is updated again by the next call, so the result has to be a copy.
    return picture.pixels().copy();
  };
  // The languages are shown in this order, French first. Showing French a second time must give
  // the same pixels as the first.
  auto french = shownIn("fr"), english = shownIn("en");
  EXPECT_FALSE(french == english);
  EXPECT_TRUE(shownIn("fr") == french);
  // Takes the window off the screen, which the other tests share.
  window->setHidden(true);
}

// Returns a window with every kind of localized text. Each text is only set once.
Ref<UIWindow> windowOfTexts() {
  String hello = QWLocalizedStringWithString("hello");
  auto page = make<UIViewController>();
  page->setTitle(hello);
  page->navigationItem()->setRightBarButtonItem(make<UIBarButtonItem>(UIBarButtonSystemItemCancel, Object(), ""));
  auto label = make<UILabel>(CGRectMake(20, 60, 200, 40));
  label->setText(hello);
  auto button = UIButton::buttonWithType(UIButtonTypeSystem);
  button->setFrame(CGRectMake(20, 100, 200, 40));
  button->setTitleForState(hello, UIControlStateNormal);
  auto field = make<UITextField>(CGRectMake(20, 140, 200, 40));
  field->setPlaceholder(hello);
  auto segments = make<UISegmentedControl>(arrayOf(hello, "-"));
  segments->setFrame(CGRectMake(20, 180, 200, 40));
  // The row places "!" behind the greeting, so a longer or shorter translation must also move its
  // neighbour.
  auto row = make<QWHorizontalBoxLayout>();
  for (auto& text : {hello, String("!")}) {
    auto part = make<UILabel>();
    part->setText(text);
    row->addLayoutBox(part);
  }
  auto arranged = make<UIView>(CGRectMake(20, 220, 200, 40));
  layoutBox(arranged).addLayoutBox(row);
  for (auto view : {Ref<UIView>(label), Ref<UIView>(button), Ref<UIView>(field), Ref<UIView>(segments), arranged})
    page->view()->addSubview(view);
  auto tabs = make<UITabBarController>();
  tabs->setViewControllers(arrayOf(make<UINavigationController>(Ref<UIViewController>(page))));
  // The page has a navigation controller only after the line above has put it into one.
  page->navigationController()->tabBarItem()->setTitle(hello);
  auto window = make<UIWindow>(CGRect{{0, 0}, {320, 480}});
  window->setRootViewController(tabs);
  window->makeKeyAndVisible();
  return window;
}

TEST_F(Localization, UpdatesEveryTextOnTheScreen) {
  // Draws the layer of the given window rather than the screen, so two windows can be compared
  // although both are shown.
  auto pixelsOf = [](UIWindow& window) {
    ScreenPicture picture(window.layer(), 1);
    picture.update();
    return picture.pixels().copy();
  };
  auto window = windowOfTexts();
  auto english = pixelsOf(*window);
  manager->setLanguage("fr");
  // The pixels are read without waiting: the texts must have changed by the time setLanguage
  // returns.
  auto french = pixelsOf(*window);
  EXPECT_FALSE(french == english);
  EXPECT_TRUE(french == pixelsOf(*windowOfTexts())) << "the window must look like one that was created in French";

  auto tabs = as<UITabBarController>(window->rootViewController());
  auto navigation = as<UINavigationController>(tabs->selectedViewController());
  // Covers the page with an empty one while the language changes, then uncovers it again.
  navigation->pushViewControllerAnimated(make<UIViewController>(), false);
  manager->setLanguage("en");
  navigation->popViewControllerAnimated(false);
  EXPECT_TRUE(english == pixelsOf(*window)) << "a covered screen must be updated, too";
  window->setHidden(true);
}

TEST_F(Localization, UsesTheDevicesLanguageIfAFolderIsMissing) {
  manager->setLanguage("fr");
  // There is no folder for "de". The manager still reports "de" as its language, but texts come
  // from English and not from French, the language chosen before.
  manager->setLanguage("de");
  EXPECT_TRUE(equal(manager->language(), "de"));
  EXPECT_EQ(translated("hello"), "Hello");
  // A dictionary without the current language gives an empty text; its English entry isn't used
  // instead.
  EXPECT_EQ(stringWithLocalizedStrings(dictionaryOf({{"en", "one"}}))->length(), 0u);

  Folder empty;
  NSBundle::setMainBundle(NSBundle::bundleWithPath(empty.path));
  manager->setLanguage("fr");
  // The new main bundle has no tables at all, so the given value is returned.
  EXPECT_EQ(translated("hello"), "?");
}

TEST_F(Localization, AlwaysUsesTheCurrentMainBundle) {
  // This first lookup reads the old tables, so the new bundle must also replace what was already
  // loaded.
  EXPECT_EQ(translated("hello"), "Hello");
  Folder another;
  another.write("en.lproj/Localizable.strings", R"("hello" = "Good day";)");
  auto bundle = NSBundle::bundleWithPath(another.path);
  NSBundle::setMainBundle(bundle);
  EXPECT_EQ(translated("hello"), "Good day");
  // No language was chosen in this test. The localized bundle is then the main bundle itself, not
  // a language folder in it.
  EXPECT_EQ(manager->localizedBundle(), bundle);
}

TEST_F(Localization, SkipsADamagedTable) {
  folder.write("en.lproj/Broken.strings", R"("hello" = )");
  // Tables are kept once they have been read, so the new file is noticed after a reset.
  QWResetLanguageFileCache();
  EXPECT_EQ(translated("late"), "Too late");
  EXPECT_TRUE(log.has("Broken.strings"));

  QWResetLanguageFileCache();
  bool isEdited = false;
  // The damaged table is reported while the tables are being read, which calls this sink in the
  // middle of it. The reset there must not be undone when the interrupted reading stores its older
  // result.
  logSink = [&](auto&) {  // changes the tables while they are being read
    // Acts on the first message alone. Reading again reports the damaged table again, and a reset
    // for each report could go on without end.
    if (std::exchange(isEdited, true)) return;
    folder.write("en.lproj/Localizable.strings", R"("hello" = "Hi";)");
    QWResetLanguageFileCache();
  };
  // This result isn't checked because the file changes during the call; the next call must see the
  // new text.
  translated("hello");
  EXPECT_EQ(translated("hello"), "Hi");
}

class StringsReloader : public NSObject {  // a tool that provides its own string table
  OBJECT(StringsReloader, NSObject)
  static Array paths(Class&, const String&, const String&) { return arrayOf(table); }
  // Answers with the same table, whatever extension and language are asked for.
  OPERATION("pathsForResourcesWithExtension:localization:", paths)
  static void observe(Class&, const String&, const Object&, const QWResourceManager::Observation& block) {
    // Keeps the block, so that the test can announce a change itself.
    changed = block;
  }
  OPERATION("addObserverForResourcesWithExtension:object:usingBlock:", observe)

  static inline String table;
  static inline QWResourceManager::Observation changed;
};
IMPLEMENT(StringsReloader)

TEST_F(Localization, IsUpdatedWhenATableChanges) {
  // The path must be known before the class is registered, as paths() hands it out.
  StringsReloader::table = folder.write("edited.strings", R"("hello" = "Hi";)");
  QWResourceManager::setResourceManagerClass(&StringsReloader::theClass());
  auto hello = QWLocalizedStringWithString("hello");
  EXPECT_TRUE(equal(hello, "Hi"));
  folder.write("edited.strings", R"("hello" = "Welcome";)");
  // Announces the edited file. The string that was created before must then show the new text.
  StringsReloader::changed(nullptr, arrayOf(StringsReloader::table));
  EXPECT_TRUE(equal(hello, "Welcome"));
  // The registration outlasts the test, so it has to be removed here.
  QWResourceManager::setResourceManagerClass(nullptr);
}

TEST_F(Localization, KeepsTextsLocalizedWhenTheyAreWrappedOrCopied) {
  auto hello = QWLocalizedStringWithString("hello");
  // Wrapping a localized string returns the same object instead of a second layer.
  EXPECT_EQ(QWLocalizedStringWithString(hello), hello);
  auto copy = as<NSString>(hello->copy());
  EXPECT_TRUE(equal(copy, hello));
  // The copy must not freeze the English text; it follows the language like its original.
  manager->setLanguage("fr");
  EXPECT_TRUE(equal(copy, "Bonjour"));
  EXPECT_TRUE(equal(QWLocalizedStringWithString("missing"), "missing"));
}

TEST_F(Localization, FindsImagesOfTheLanguageFirst) {
  // Writes a red image, one pixel high, in the plain text format P3, whatever the extension of the
  // file says. The widths differ, so the width found tells which file was loaded.
  auto picture = [this](const char* file, int width) {
    std::string pixels;
    for (int i = 0; i < width; ++i) pixels += "255 0 0\n";
    folder.write(file, format("P3 %d 1 255\n", width)->utf8() + pixels);
  };
  picture("flag.png", 1);
  picture("en.lproj/flag.png", 2);
  picture("fr.lproj/flag.png", 3);
  picture("fr.lproj/flag@2x.png", 8);
  auto width = [](const char* name) {
    auto image = QWLocalizedImageNamed(name);
    // Size times scale gives pixels, so the file with @2x counts as 8 and not as 4. A missing
    // image counts as 0.
    return image ? image->size().width * image->scale() : 0;
  };
  // The scale belongs to the whole program; it is kept here and put back at the end.
  auto device = std::exchange(DeviceProfile::current().scale, 1);
  // As long as no language is chosen, the image outside the language folders is found.
  EXPECT_EQ(width("flag.png"), 1);
  manager->setLanguage("fr");
  EXPECT_EQ(translated("hello"), "Bonjour");
  EXPECT_EQ(width("flag.png"), 3);
  EXPECT_EQ(width("flag"), 3);
  EXPECT_EQ(width("none"), 0);
  // A folder that doesn't exist leads back to the image without a language.
  manager->reloadBundleAtPath(folder.at("none"));
  EXPECT_EQ(width("flag.png"), 1);
  manager->reloadBundleAtPath(folder.at("fr.lproj"));
  DeviceProfile::current().scale = 2;
  EXPECT_EQ(width("flag.png"), 8);
  manager->setLanguage("en");
  EXPECT_EQ(width("flag.png"), 0);  // the image without a language isn't used instead
  DeviceProfile::current().scale = device;
}

}  // namespace
