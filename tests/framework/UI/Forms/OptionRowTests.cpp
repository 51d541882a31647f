#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Properties/QWOptionPropertyCellController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "tests/Finger.h"
#include "tests/Folder.h"

namespace {

enum Side { Left = 1, Right = 2, Both = 3, Top = 4 };

class Poster : public QWObject {
  OBJECT(Poster, QWObject)
  PROPERTY(String, language, setLanguage)
  void languageExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    attributes.setValuesAndLabels(languages);
    attributes.setPresentationStyle(style);
  }
  OPERATION("languageExtendedAttributes:", languageExtendedAttributes)
  PROPERTY(int, sides, setSides)
  void sidesExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    attributes.setEnumDescriptor(
        QWEnumDefinitionFunc("Side", true, "None, Left, Right, Both, Top", {0, Left, Right, Both, Top}));
  }
  OPERATION("sidesExtendedAttributes:", sidesExtendedAttributes)
  Dictionary languages = dictionaryOf({{"German", "de"}, {"English", "en"}, {"French", "fr"}});
  int style = 0;
};
IMPLEMENT(Poster)

class OptionRows : public testing::Test, protected Screen {
 protected:
  ~OptionRows() override {
    window->setHidden(true);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  Ref<QWOptionPropertyCellController> show(const char* key, bool readOnly = false) {
    auto row = make<QWOptionPropertyCellController>();
    row->setReadOnly(readOnly);
    row->setValue(make<QWProperty>(poster, key));
    auto section = QWFormSection::sectionWithCellControllers(arrayOf(row));
    navigation = make<UINavigationController>(Ref<UIViewController>(make<QWFormTableViewController>(arrayOf(section))));
    window->setRootViewController(navigation);
    clock.step(1);
    return row;
  }
  void tap(const Ref<QWCollectionCellController>& row) {
    auto view = row->view();
    ASSERT_TRUE(view);
    auto size = view->bounds().size;
    finger.tap(view->layer()->convertPointToLayer({size.width / 2, size.height / 2}, UIScreen::mainScreen()->stage()));
    clock.step(1);
  }
  static Ref<QWTableViewCellController> option(const Ref<QWOptionPropertyCellController>& row, int index) {
    auto section = as<QWFormSection>(row->optionsViewController()->sectionAtIndex(0));
    return as<QWTableViewCellController>(section->cellControllers()->objectAtIndex(index));
  }
  static std::string markedOptions(const Ref<QWOptionPropertyCellController>& row) {
    std::string all;
    for (int i = 0; i < int(row->optionsViewController()->values()->count()); ++i)
      if (option(row, i)->accessoryType() == UITableViewCellAccessoryCheckmark)
        all += option(row, i)->text()->utf8() + " ";
    return all;
  }

  Ref<Poster> poster = make<Poster>();
  Ref<UINavigationController> navigation;
};

TEST_F(OptionRows, StoreTheSelectedOption) {
  poster->setLanguage("fr");
  auto row = show("language");
  EXPECT_EQ(row->detailText()->utf8(), "French");
  tap(row);
  ASSERT_EQ(navigation->topViewController(), row->optionsViewController());
  EXPECT_EQ(markedOptions(row), "French ");
  EXPECT_EQ(option(row, 2)->text()->utf8(), "German") << "the options are sorted by their labels";
  tap(option(row, 2));
  EXPECT_EQ(poster->language()->utf8(), "de");
  EXPECT_EQ(row->detailText()->utf8(), "German");
  EXPECT_EQ(navigation->viewControllers()->count(), 1u);
  poster->setLanguage("xx");  // changed by other code
  EXPECT_EQ(row->detailText()->utf8(), "language_Placeholder");
}

TEST_F(OptionRows, ListTheCurrentOptions) {
  auto noLanguages = make<NSDictionary>(), allLanguages = std::exchange(poster->languages, noLanguages);
  auto row = show("language");
  for (auto& current : {noLanguages, allLanguages, noLanguages}) {
    poster->languages = current;
    tap(row);
    ASSERT_EQ(navigation->topViewController(), row->optionsViewController());
    EXPECT_EQ(row->optionsViewController()->values()->count(), current->count());
    navigation->popViewControllerAnimated(false);
    clock.step(1);
  }
}

TEST_F(OptionRows, CombineBits) {
  poster->setSides(Right | Top);
  auto row = show("sides");
  tap(row);
  EXPECT_EQ(markedOptions(row), "Right Top ") << "the option Both requires both bits";
  tap(option(row, 1));  // the option "Left"
  EXPECT_EQ(poster->sides(), Left | Right | Top);
  EXPECT_EQ(markedOptions(row), "Both Left Right Top ");
  tap(option(row, 0));  // the option "Both"
  EXPECT_EQ(poster->sides(), Top);
  poster->setSides(Left);
  EXPECT_EQ(markedOptions(row), "Left ");
  tap(option(row, 0));
  EXPECT_EQ(poster->sides(), Both) << "the bit that was already set stays";
  tap(option(row, 0));
  EXPECT_EQ(poster->sides(), 0);
  EXPECT_EQ(row->detailText()->utf8(), "");
  EXPECT_EQ(navigation->viewControllers()->count(), 2u) << "the list stays open";
}

// The options are sorted in the current language, even if the language changes while their list is open.
TEST_F(OptionRows, StoreTheVisibleOptionAfterALanguageChange) {
  Folder texts;
  texts.write("fr.lproj/Localizable.strings",
              R"("German" = "Allemand"; "English" = "Anglais"; "French" = "Français";)");
  poster->setLanguage("en");
  poster->style = QWOptionPresentationStylePopover;
  auto row = show("language");
  tap(row);
  NSBundle::setMainBundle(NSBundle::bundleWithPath(texts.path));
  QWLocalizationManager::sharedManager()->setLanguage("fr");
  EXPECT_TRUE(clock.await([&] { return row->detailText()->isEqual("Anglais"); }));
  tap(option(row, 1));
  EXPECT_EQ(row->detailText()->utf8(), "Français");
}

TEST_F(OptionRows, UseThePresentationStyleOfTheProperty) {
  for (bool isPhone : {false, true})
    for (auto style : {QWOptionPresentationStylePopover, QWOptionPresentationStyleModal}) {
      DeviceProfile::current() = isPhone ? DeviceProfile::phone() : DeviceProfile::tablet();
      poster->style = style;
      poster->setLanguage("fr");
      auto row = show("language");
      tap(row);
      bool isPushed = isPhone && style == QWOptionPresentationStylePopover;
      EXPECT_EQ(navigation->viewControllers()->count(), isPushed ? 2u : 1u);
      EXPECT_EQ(!!navigation->presentedViewController(), style == QWOptionPresentationStyleModal);
      tap(option(row, 0));
      EXPECT_EQ(poster->language()->utf8(), "en");
      EXPECT_FALSE(option(row, 0)->view() && option(row, 0)->view()->window()) << "the list is closed";
      EXPECT_FALSE(navigation->presentedViewController());
    }
}

TEST_F(OptionRows, DoNotOpenWhenTheyAreReadOnly) {
  poster->setLanguage("fr");
  auto row = show("language", true);
  EXPECT_EQ(row->detailText()->utf8(), "French");
  EXPECT_EQ(row->accessoryType(), UITableViewCellAccessoryNone);
  tap(row);
  EXPECT_FALSE(row->optionsViewController());
}

TEST_F(OptionRows, ReplaceTheRowsOfAListThatIsSetUpAgain) {
  auto list = make<QWOptionTableViewController>(arrayOf("a", "b"), Array(), 1);
  list->view();
  list->setLabels(arrayOf("one"));
  list->setup();
  ASSERT_EQ(list->sections()->count(), 1u);
  auto rows = as<QWFormSection>(list->sectionAtIndex(0))->cellControllers();
  EXPECT_EQ(as<QWTableViewCellController>(rows[0])->text()->utf8(), "one");
  EXPECT_EQ(as<QWTableViewCellController>(rows[1])->text()->utf8(), "UNKNOWN");
}

}  // namespace
