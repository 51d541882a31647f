#include <random>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/UI/Public/Map/QWAnnotationView.h"
#include "framework/Classes/UI/Public/Map/QWMapAnnotationController.h"
#include "framework/Classes/UI/Public/Map/QWMapCollectionViewController.h"
#include "framework/Classes/UI/Public/Map/QWMapEmptyAnnotation.h"
#include "framework/Classes/UI/Public/Views/MKMapView+QWMapViewBlockDelegate.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "tests/Finger.h"
#include "tests/framework/UI/Lists/InSight.h"

namespace {

// A screen that records when it appears and disappears.
class Ticket : public UIViewController {
  OBJECT(Ticket, UIViewController)
  void viewWillAppear(bool animated) override {
    super::viewWillAppear(animated);
    events += "(";
  }
  void viewDidAppear(bool animated) override {
    super::viewDidAppear(animated);
    events += "+";
  }
  void viewWillDisappear(bool animated) override {
    super::viewWillDisappear(animated);
    events += "-";
  }
  void viewDidDisappear(bool animated) override {
    super::viewDidDisappear(animated);
    events += ")";
  }
  static inline std::string events;
};
IMPLEMENT(Ticket)

Ref<QWMapEmptyAnnotation> annotationAt(double latitude, double longitude, const char* title = "place") {
  auto annotation = make<QWMapEmptyAnnotation>();
  annotation->setCoordinate({latitude, longitude});
  annotation->setTitle(title);
  return annotation;
}

class MapLists : public testing::Test, protected Screen {
 protected:
  MapLists() {
    auto record = [this](const char* sign) {
      return [this, sign](auto&, auto& mark) {
        selections += sign + textOfAnnotation(mark->value(), "title")->utf8() + " ";
      };
    };
    list->setSelectionBlock(record("+"));
    list->setDeselectionBlock(record("-"));
  }
  ~MapLists() override { window->setHidden(true); }
  void show() {
    window->setRootViewController(list);
    clock.step(1);
  }
  Ref<MKMapView> map() { return list->mapView(); }
  void tap(const Object& annotation) {
    auto view = map()->viewForAnnotation(annotation);
    ASSERT_TRUE(view);
    finger.tap(view->convertPointToView({view->bounds().size.width / 2, 8}, nullptr));
    clock.step(1);
  }
  void expectCentre(double latitude, double longitude) {
    EXPECT_NEAR(map()->centerCoordinate().latitude, latitude, 1e-6);
    EXPECT_NEAR(map()->centerCoordinate().longitude, longitude, 1e-6);
  }
  std::string takeSelections() { return std::exchange(selections, {}); }

  Ref<QWMapCollectionViewController> list = make<QWMapCollectionViewController>();
  std::string selections;
};

TEST_F(MapLists, ShowAllAnnotations) {
  auto one = annotationAt(10, 20, "one"), other = annotationAt(12, 26, "other");
  list->setAnnotations(arrayOf(one, other));
  show();
  expectCentre(11, 23);
  EXPECT_NEAR(map()->region().span.longitudeDelta, 6.6, 1e-6);
  EXPECT_EQ(list->visibleIndexPaths()->count(), 2u);

  auto collection = as<QWArrayCollection>(as<QWCollectionController>(Object(list->objectController()))->collection());
  collection->insertObjectsAtIndexes(arrayOf(annotationAt(14, 20, "first")), make<NSIndexSet>(0));
  clock.step(1);
  expectCentre(12, 23);
  tap(other);
  EXPECT_EQ(takeSelections(), "+other ") << "the annotation is found although another one was inserted before it";
  list->zoom(false);  // returns from the region that made space for the callout
  clock.step(0.1);
  tap(one);
  EXPECT_EQ(takeSelections(), "-other +one ");
  collection->removeObjectsAtIndexes(make<NSIndexSet>(NSRange{0, 2}));
  clock.step(1);
  EXPECT_EQ(map()->annotations()->count(), 1u);
  EXPECT_EQ(takeSelections(), "-one ");

  window->setRootViewController(make<UIViewController>());
  clock.step(1);
  collection->addObject(annotationAt(40, 50));
  EXPECT_EQ(map()->annotations()->count(), 1u);
  show();
  EXPECT_EQ(map()->annotations()->count(), 2u) << "a hidden map is updated when it appears again";
}

TEST_F(MapLists, CreateAViewForEachKindOfAnnotation) {
  auto factory = QWCollectionCellControllerFactory::factory();
  for (auto kind : {"town", "cinema"}) {
    auto isOfKind = [kind](auto& mark) { return textOfAnnotation(mark, "title")->isEqualToString(kind); };
    factory->addItemForObjectWithPredicateWithControllerCreationBlock(
        NSPredicate::predicateWithBlock(isOfKind), [kind](auto&, auto&) {
          auto mark = make<QWMapAnnotationController>();
          mark->setInitBlock([kind](auto&, auto& view) { viewName.set(*view, kind); });
          return mark;
        });
  }
  list->setControllerFactory(factory);
  auto places = make<QWArrayCollection>(arrayOf(annotationAt(10, 20, "town"), annotationAt(12, 26, "cinema")));
  list->setObjectController(make<QWCollectionController>(places));
  show();
  for (auto kind : {"cinema", "town"}) {
    places->removeObjectAtIndex(0);
    places->addObject(annotationAt(11, 22, kind));
    clock.step(1);
    EXPECT_EQ(viewName(*map()->viewForAnnotation(places->objectAtIndex(1)))->utf8(), kind);
  }
}

TEST_F(MapLists, NotifyAnnotationsThatAppear) {
  InSight inSight;
  auto factory = QWCollectionCellControllerFactory::factory();
  factory->addItemForObjectOfClassWithControllerCreationBlock(NSObject::theClass(), [&](auto& annotation, auto&) {
    auto mark = make<QWMapAnnotationController>();
    inSight.watch(mark, textOfAnnotation(annotation, "title"));
    return mark;
  });
  list->setControllerFactory(factory);
  auto places = make<QWArrayCollection>(arrayOf(annotationAt(10, 20, "a"), annotationAt(12, 26, "b")));
  list->setObjectController(make<QWCollectionController>(places));
  show();
  places->addObject(annotationAt(11, 22, "c"));
  clock.step(1);
  EXPECT_EQ(inSight.names(), "a b c ");
  places->removeObjectAtIndex(0);
  clock.step(1);
  EXPECT_EQ(inSight.names(), "b c ");
  window->setRootViewController(make<UIViewController>());
  clock.step(1);
  EXPECT_EQ(inSight.names(), "");
}

TEST_F(MapLists, SelectTheOnlyAnnotation) {
  auto only = annotationAt(45, 5, "only");
  list->setAnnotations(arrayOf(only));
  show();
  EXPECT_EQ(takeSelections(), "+only ");
  list->setAnnotations(arrayOf(annotationAt(45, 5), annotationAt(46, 6)));
  clock.step(1);
  EXPECT_EQ(map()->selectedAnnotations()->count(), 0u);
}

TEST_F(MapLists, ShowTheNearestAnnotations) {
  std::vector<Object> towns{annotationAt(45.5, 5.5, "here"), annotationAt(47, 7, "near"),
                            annotationAt(48, 8, "further")};
  for (int i = 0; i < 3; ++i) towns.push_back(annotationAt(60 + i, 40, "far"));
  list->setZoomStrategy(QWMapZoomStrategySmart);
  list->setCenterCoordinate({45.5, 5.5});
  list->setAnnotations(make<NSArray>(towns));
  show();
  expectCentre(46.75, 6.75);
  EXPECT_EQ(takeSelections(), "+near ") << "an annotation at the centre itself doesn't count";

  list->setAnnotations(make<NSArray>());
  clock.step(1);
  list->zoom(false);
  expectCentre(45.5, 5.5);
  list->setAnnotationToSelect(annotationAt(0, 5));
  EXPECT_FALSE(list->annotationToSelect());
  list->panToCenterCoordinateAnimated({std::nan(""), 1}, false);
  expectCentre(45.5, 5.5);
}

TEST_F(MapLists, ShowAControllerInTheCallout) {
  auto factory = QWCollectionCellControllerFactory::factory();
  auto button = make<UIButton>(CGRectMake(10, 10, 60, 40));
  int taps = 0, createdTickets = 0;
  {
    QWBindingsContext context(button);
    bindEventWithBlock(button, UIControlEventTouchUpInside, [&] { ++taps; });
  }
  std::vector<Ref<UIViewController>> tickets;
  factory->addItemForObjectOfClassWithControllerCreationBlock(NSObject::theClass(), [&](auto&, auto&) {
    auto mark = QWMapAnnotationController::annotationControllerWithName("ticket");
    mark->setStyle(QWMapAnnotationCustom);
    mark->setInitBlock([&](auto&, auto& view) {
      as<QWAnnotationView>(view)->setCalloutViewControllerCreationBlock([&](auto&, auto&) {
        ++createdTickets;
        auto ticket = make<Ticket>();
        ticket->setContentSizeForViewInPopover({200, 100});
        ticket->view()->addSubview(button);
        tickets.push_back(ticket);
        return createdTickets == 1 ? Ref<UIViewController>(ticket) : make<UINavigationController>(ticket);
      });
    });
    return mark;
  });
  list->setControllerFactory(factory);
  auto cinema = annotationAt(45, 5, "cinema"), other = annotationAt(46, 6, "other");
  list->setAnnotations(arrayOf(cinema, other));
  show();
  Ticket::events.clear();
  map()->selectAnnotationAnimated(cinema, true);
  clock.step(1);
  EXPECT_EQ(Ticket::events, "(+");
  auto view = as<QWAnnotationView>(map()->viewForAnnotation(cinema));
  auto callout = view->calloutView();
  ASSERT_TRUE(callout);
  EXPECT_EQ(callout->UICalloutViewMinimumWidth(), 106);
  EXPECT_EQ(callout->_preferredContentSize(), (CGSize{202, 115}));
  EXPECT_EQ(tickets[0]->view()->frame(), CGRectMake(1, 1, 200, 100));
  auto frame = callout->convertRectToView(callout->bounds(), map());
  EXPECT_EQ(CGRectIntersection(frame, map()->bounds()), frame) << "the map scrolls until the callout is visible";

  finger.tap(button->convertPointToView({30, 20}, nullptr));
  clock.step(1);
  EXPECT_EQ(taps, 1);
  EXPECT_TRUE(view->isSelected()) << "a tap inside belongs to the controller";
  tickets[0]->setContentSizeForViewInPopover({120, 60});
  clock.step(0.1);
  EXPECT_EQ(callout->bounds().size, (CGSize{122, 75}));

  auto size = view->bounds().size;
  map()->setFrame(CGRectMake(0, 0, 480, 300));
  EXPECT_EQ(view->bounds().size, size);
  map()->selectAnnotationAnimated(other, true);
  clock.step(1);
  EXPECT_EQ(Ticket::events.substr(0, 4), "(+-)");
  EXPECT_FALSE(view->calloutView());
  EXPECT_EQ(createdTickets, 2) << "a new controller is created each time";
  EXPECT_EQ(as<QWAnnotationView>(map()->viewForAnnotation(other))->calloutViewControllerSize(), (CGSize{200, 100}));
  map()->deselectAnnotationAnimated(other, false);

  Ticket::events.clear();
  map()->selectAnnotationAnimated(cinema, true);
  clock.step(1);
  window->setRootViewController(make<UIViewController>());
  clock.step(1);
  as<QWArrayCollection>(as<QWCollectionController>(Object(list->objectController()))->collection())
      ->addObject(annotationAt(47, 7));
  show();
  EXPECT_EQ(Ticket::events, "(+-)") << "the callout disappeared with the map, before its annotation was created again";
}

// Taps, drags, changes and rotates the map at random. In the end, it must have an annotation for each object in the
// collection, and know to which object each annotation belongs.
TEST_F(MapLists, ShowTheirCollectionAfterAnyEvents) {
  auto collection = make<QWArrayCollection>();
  list->setObjectController(make<QWCollectionController>(collection));
  show();
  for (unsigned seed = 0; seed < 10; ++seed) {
    std::mt19937 random(seed);
    auto randomBelow = [&](int count) { return int(random() % unsigned(count)); };
    collection->removeAllObjects();
    list->setZoomStrategy(randomBelow(2) ? QWMapZoomStrategyEnclosing : QWMapZoomStrategySmart);
    list->setCenterCoordinate({45, 5});
    std::string walk;
    for (int i = 0; i < 25; ++i) {
      int step = randomBelow(8);
      walk += char('a' + step);
      CGPoint point{CGFloat(randomBelow(320)), CGFloat(randomBelow(480))};
      auto count = int(collection->count());
      if (step == 0) finger.tap(point);
      if (step == 1) finger.drag(point, {CGFloat(randomBelow(320)), CGFloat(randomBelow(480))}, 0.01 * randomBelow(30));
      if (step < 4)
        collection->insertObjectsAtIndexes(arrayOf(annotationAt(randomBelow(120) - 60, randomBelow(300) - 150)),
                                           make<NSIndexSet>(uint64_t(randomBelow(count + 1))));
      if (step == 4 && count) collection->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(randomBelow(count))));
      if (step == 5) list->reload();
      if (step == 6 && count)
        map()->selectAnnotationAnimated(collection->objectAtIndex(uint64_t(randomBelow(count))), true);
      if (step == 7)
        window->setRootViewController(randomBelow(2) ? Ref<UIViewController>(list) : make<UIViewController>());
      clock.step(0.01 * randomBelow(60));
    }
    show();
    clock.step(2);
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", walk " << walk);
    ASSERT_EQ(int64_t(map()->annotations()->count()), collection->count());
    for (int64_t row = 0; row < collection->count(); ++row) {
      auto annotation = collection->objectAtIndex(row);
      ASSERT_TRUE(map()->annotations()->containsObject(annotation));
      auto view = map()->viewForAnnotation(annotation);
      if (!view) continue;
      ASSERT_EQ(view->annotation(), annotation);
      auto path = list->indexPathForView(view);
      ASSERT_TRUE(path && path->row() == row) << "row " << row;
      ASSERT_TRUE(list->controllerAtIndexPath(path)->isViewAppeared());
    }
    auto selected = map()->selectedAnnotations();
    ASSERT_TRUE(!selected->count() || collection->containsObject(selected[0]));
  }
}

TEST(MapAnnotations, CreateTheirViewsByStyle) {
  auto mark = QWMapAnnotationController::annotationController();
  mark->setValue(annotationAt(1, 2));
  EXPECT_TRUE(is<MKPinAnnotationView>(mark->loadView()));
  make<QWProperty>(mark, "style")->setValue(String("QWMapAnnotationCustom"));
  EXPECT_TRUE(is<QWAnnotationView>(mark->loadView()));
  mark->setStyle(QWMapAnnotationStyle(2));
  EXPECT_FALSE(mark->loadView());
  EXPECT_FALSE(mark->view());
}

TEST(MapBlocks, ReceiveEventsWhileTheMapExists) {
  auto map = make<MKMapView>(CGRectMake(0, 0, 320, 480));
  std::string calls;
  {
    auto events = make<QWMapViewBlockDelegate>(map);
    events->setRegionDidChangeAnimated([&](auto&, bool animated) { calls += animated ? "slowly " : "moved "; });
    events->setViewForAnnotation([&](auto&, auto& annotation) {
      calls += "asked ";
      return make<MKPinAnnotationView>(annotation, "mine");
    });
    events->setDidSelectAnnotationView([&](auto&, auto& view) { calls += view->reuseIdentifier()->utf8(); });
  }
  map->setRegion({{45, 5}, {1, 1}});
  auto town = annotationAt(45, 5);
  map->addAnnotation(town);
  map->selectAnnotationAnimated(town, false);
  EXPECT_EQ(calls, "moved asked mine");
  blockDelegate.set(*map, nullptr);
  EXPECT_FALSE(map->delegate());
}

TEST(MapBlocks, ReplaceTheViewsOfExistingAnnotations) {
  auto map = make<MKMapView>(CGRectMake(0, 0, 320, 480));
  auto town = annotationAt(0, 0);
  map->addAnnotation(town);
  map->layoutIfNeeded();
  ASSERT_TRUE(map->viewForAnnotation(town));
  auto events = make<QWMapViewBlockDelegate>(map);
  events->setViewForAnnotation([](auto&, auto& mark) { return make<MKPinAnnotationView>(mark, "mine"); });
  map->layoutIfNeeded();
  EXPECT_EQ(map->viewForAnnotation(town)->reuseIdentifier()->utf8(), "mine");
}

// Runs in a separate process, because the system version is only read once.
TEST(MapsOfOldSystemsDeathTest, ScrollBeforeTheySelect) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto selectsAfterScrolling = [] {
    DeviceProfile::current().systemVersion = "6.1";
    Screen screen;
    auto factory = QWCollectionCellControllerFactory::factory();
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSObject::theClass(), [](auto&, auto&) {
      auto mark = QWMapAnnotationController::annotationController();
      mark->setStyle(QWMapAnnotationCustom);
      mark->setInitBlock([](auto&, auto& view) {
        as<QWAnnotationView>(view)->setCalloutViewControllerCreationBlock([](auto&, auto&) { return make<Ticket>(); });
      });
      return mark;
    });
    auto list = make<QWMapCollectionViewController>();
    list->setControllerFactory(factory);
    auto cinema = annotationAt(45, 5), other = annotationAt(46, 6);
    list->setAnnotations(arrayOf(cinema, other));
    screen.window->setRootViewController(list);
    screen.clock.step(1);
    list->mapView()->selectAnnotationAnimated(cinema, true);
    bool waits = !list->mapView()->selectedAnnotations()->count();
    screen.clock.step(2);
    auto view = as<QWAnnotationView>(list->mapView()->viewForAnnotation(cinema));
    return waits && view->isSelected() && view->calloutView();
  };
  EXPECT_EXIT(_exit(selectsAfterScrolling() ? 0 : 1), testing::ExitedWithCode(0), "");
}

}  // namespace
