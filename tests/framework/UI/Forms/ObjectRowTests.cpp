// Navigates from one object to the next: through lists of objects, to new objects, and back.
#include "framework/Classes/CoreData/QWObject+QWStoreAddition.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/UI/Private/QWClassExplorer.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSObjectPropertyCellController.h"
#include "platform/Graphics/UIColor.h"
#include "platform/MapKit/MKAnnotation.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "tests/Finger.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

using Row = QWTableViewCellController;
using List = QWTableCollectionViewController;

class Desk : public QWObject {
  OBJECT(Desk, QWObject)
  PROPERTY(Ref<QWArrayCollection>, drawers, setDrawers, Holds<UIView>)
  PROPERTY(Array, papers, setPapers, Holds<QWObject>)
  PROPERTY(Object, lamp, setLamp)
  PROPERTY(String, modelName, setModelName)
  READONLY(Array, legs)
};
Array Desk::legs() const { return arrayOf("left", "right"); }
IMPLEMENT(Desk)

class DeskDelegate : public NSObject, public UIApplicationDelegate {
  OBJECT(DeskDelegate, NSObject)
  String qwStoreDefaultDomain() { return "desks"; }
  OPERATION("qwStoreDefaultDomain", qwStoreDefaultDomain)
};
IMPLEMENT(DeskDelegate)

class ObjectNavigation : public testing::Test {
 protected:
  ObjectNavigation() {
    desk->setPapers(arrayOf(7, "a %@ b", make<Desk>(), arrayOf("inner")));
    desk->setLamp(UIColor::redColor());
    auto rows = sectionWithObjectPropertiesHeaderTitle(desk, arrayOf("drawers", "papers", "lamp", "legs"), "Desk");
    navigation = make<UINavigationController>(Ref<UIViewController>(make<QWFormTableViewController>(arrayOf(rows))));
    screen.window->setRootViewController(navigation);
    screen.clock.step(1);
  }
  ~ObjectNavigation() override {
    explore("", "Duskwren");
    screen.window->setHidden(true);
  }
  Ref<List> top() { return as<List>(navigation->topViewController()); }
  Ref<Row> row(int64_t index) {
    return as<Row>(top()->controllerAtIndexPath(NSIndexPath::indexPathForRowInSection(index, 0)));
  }
  void open(int64_t index) {
    row(index)->didSelect();
    screen.clock.step(1);
  }
  void back() {
    navigation->popViewControllerAnimated(true);
    screen.clock.step(1);
  }
  // Returns the texts and details of all rows except for the last one, which shows their number.
  std::string visibleTexts() {
    std::string all;
    for (uint64_t r = 0; r + 1 < top()->numberOfObjectsForSection(0); ++r)
      for (auto& text : {row(int64_t(r))->text(), row(int64_t(r))->detailText()})
        if (text && text->length()) all += text->utf8().substr(0, text->utf8().find(" <")) + " ";
    return all;
  }
  void add(const char* className) {
    top()->rightButton()->press();
    screen.clock.step(1);
    selectClass(className);
  }
  void selectClass(const Object& picked) {
    auto explorer = as<QWClassExplorer>(Object(top()));
    explorer->delegate()->collectionViewControllerDidSelectViewAtIndexPathWithObject(explorer, nullptr, picked);
    screen.clock.step(1);
  }
  static std::string explore(const char* text, const char* scope = nullptr, const Class* base = &Row::theClass()) {
    auto explorer = make<QWClassExplorer>(base);
    explorer->viewWillAppear(false);
    if (scope) as<QWCallback>(explorer->searchScopeDefinition()[scope])->execute(explorer);
    if (text) explorer->didSearch(text);
    std::string names;
    auto count = explorer->objectsForSection(0)->count();
    for (size_t i = 0; i + 1 < count; ++i)  // the last row shows their number
      names += as<Row>(explorer->controllerAtIndexPath(NSIndexPath::indexPathForRowInSection(int64_t(i), 0)))
                   ->text()
                   ->utf8() +
               " ";
    return names;
  }

  Screen screen;
  Ref<Desk> desk = make<Desk>();
  Ref<UINavigationController> navigation;
};

TEST_F(ObjectNavigation, ListsShowTheirObjects) {
  open(1);
  EXPECT_EQ(visibleTexts(), "7 a %@ b Desk Desk NSArray 1 ");
  EXPECT_EQ(row(0)->flags(), QWItemViewFlagNone);
  EXPECT_EQ(row(2)->flags(), QWItemViewFlagSelectable | QWItemViewFlagRemovable);
  open(3);
  EXPECT_EQ(visibleTexts(), "inner ");
  back();
  open(2);
  EXPECT_EQ(top()->title()->utf8(), "Desk");
  back();
  back();
  EXPECT_EQ(row(2)->detailText()->utf8().substr(0, 7), "UIColor");
  desk->setLamp(nullptr);
  auto form = top();
  open(2);
  EXPECT_EQ(top(), form) << "there is nothing to open";
}

TEST_F(ObjectNavigation, NewObjectsAreAddedToTheirList) {
  open(0);
  add("UILabel");
  ASSERT_EQ(desk->drawers()->count(), 1);
  EXPECT_EQ(as<UIView>(desk->drawers()->objectAtIndex(0))->frame(), CGRectMake(0, 0, 100, 100));
  EXPECT_EQ(visibleTexts(), "UILabel UILabel ");
  back();
  EXPECT_EQ(row(0)->detailText()->utf8(), "1");

  open(1);
  add("Desk");
  EXPECT_EQ(desk->papers()->count(), 5u);
  EXPECT_EQ(visibleTexts(), "7 a %@ b Desk Desk NSArray 1 Desk Desk ");
  Log log;
  add("NoSuchClass");
  EXPECT_TRUE(log.has("can't create an object of class NoSuchClass"));
  EXPECT_EQ(desk->papers()->count(), 5u);
  selectClass(UIColor::redColor());  // replaces the former colour
  EXPECT_EQ(desk->papers()->count(), 6u);
  back();
  EXPECT_EQ(row(1)->detailText()->utf8(), "6");

  open(3);
  EXPECT_FALSE(top()->rightButton()) << "the type of the elements isn't declared";
  top()->didRemoveViewAtIndexPath(NSIndexPath::indexPathForRowInSection(0, 0));
  EXPECT_EQ(visibleTexts(), "left right ") << "the list is read-only";
}

TEST_F(ObjectNavigation, OtherButtonsCreateAndDeleteObjects) {
  auto button = make<QWUIButtonWithInfo>();
  auto press = [&](const char* action, const char* property) {
    button->setUserInfo(dictionaryOf(
        {{"property", make<QWProperty>(desk, property)}, {"protocol", NSValue::valueWithPointer(&MKAnnotation)}}));
    send(*row(2), action, {button});
    screen.clock.step(1);
  };
  press("deleteObject:", "lamp");
  EXPECT_FALSE(desk->lamp());
  press("createObject:", "lamp");
  EXPECT_FALSE(as<QWClassExplorer>(Object(top()))->classesCollection()->containsObject("QWObject"));
  selectClass("Desk");
  EXPECT_TRUE(is<Desk>(desk->lamp()));
  press("createObject:", "papers");
  selectClass("Desk");
  EXPECT_EQ(desk->papers()->count(), 5u);
}

TEST_F(ObjectNavigation, SavedObjectsAreFoundByTheirNames) {
  Home home;
  auto saved = make<Desk>();
  saved->setModelName("Oak 100%@");
  for (auto& each : {saved, make<Desk>()}) saveObjectToDomainNamed(each, "desks");
  EXPECT_EQ(explore("", "Instances", &Desk::theClass()), "") << "there is no default domain";
  auto delegate = make<DeskDelegate>();
  UIApplication::sharedApplication()->setDelegate(Ref<UIApplicationDelegate>(delegate));
  EXPECT_EQ(explore("", nullptr, &Desk::theClass()), "Oak 100%@ Unknown ");
  EXPECT_EQ(explore("oak", nullptr, &Desk::theClass()), "Oak 100%@ ");
  EXPECT_EQ(explore("", nullptr), "") << "the saved objects aren't rows";
}

TEST_F(ObjectNavigation, ClassesAreFoundByTheirNames) {
  auto frameworkClasses = explore(nullptr);
  EXPECT_NE(frameworkClasses.find("QWTableViewCellController "), frameworkClasses.npos);
  EXPECT_EQ(frameworkClasses.find("QVD"), frameworkClasses.npos);
  EXPECT_EQ(explore("OBJECTprop"), "QWNSObjectPropertyCellController ");
  EXPECT_EQ(explore(nullptr), "QWNSObjectPropertyCellController ") << "the last search is repeated";
  auto all = explore("", "All", nullptr);
  EXPECT_LT(all.find(" Desk "), all.find(" NSArray "));
  EXPECT_LT(all.find(" NSArray "), all.find(" UILabel "));
  auto protocolExplorer = make<QWClassExplorer>(MKAnnotation);
  EXPECT_TRUE(protocolExplorer->classesCollection()->containsObject("QWMapEmptyAnnotation"));
  EXPECT_FALSE(protocolExplorer->classesCollection()->containsObject("QWObject"));
}

}  // namespace
