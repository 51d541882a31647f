/*
 * Drives a map view through its functions and through simulated fingers and wheel events, then
 * checks its region, its annotation views and the calls its delegate got. The fixture puts a map
 * of 320 by 480 into a window and makes a Traveller its delegate, which counts region changes and
 * writes the other calls into a string. Time passes only when a test steps the clock or gives a
 * gesture a duration, so a result that follows a gesture or an animation is read after a step. The
 * last test replaces the source of the user's location with one that it controls itself.
 */
#include <cmath>
#include <random>

#include "platform/MapKit/MKCalloutView.h"
#include "platform/MapKit/MKMapView.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

// An annotation that derives from NSObject alone, without an annotation interface: its place and
// its texts are ordinary properties.
class Town : public NSObject {
  OBJECT(Town, NSObject)
  void init(double latitude, double longitude, const String& title) {
    coordinate_ = {latitude, longitude};
    title_ = title;
  }
  PROPERTY(CLLocationCoordinate2D, coordinate, setCoordinate)
  PROPERTY(String, title, setTitle)
  PROPERTY(String, subtitle, setSubtitle)
};
IMPLEMENT(Town)

class Traveller : public NSObject, public MKMapViewDelegate {
  OBJECT(Traveller, NSObject)
  void mapViewRegionWillChangeAnimated(Map, bool) override { ++starts; }
  void mapViewRegionDidChangeAnimated(Map, bool) override { ++ends; }
  void mapViewDidSelectAnnotationView(Map, View view) override { note("+", view); }
  void mapViewDidDeselectAnnotationView(Map, View view) override { note("-", view); }
  void mapViewDidUpdateUserLocation(Map, const Ref<MKUserLocation>&) override { calls += "here "; }
  void mapViewAnnotationViewCalloutAccessoryControlTapped(Map, View view, const Ref<UIControl>&) override {
    note("!", view);
  }
  // Adds a sign, the title and a space, so that one string shows which calls came and in which
  // order, such as "-Lyon +Turin " when the selection moves.
  void note(const char* sign, View view) {
    calls += sign + textOfAnnotation(view->annotation(), "title")->utf8() + " ";
  }
  int starts = 0, ends = 0;
  std::string calls;
};
IMPLEMENT(Traveller)

class Maps : public testing::Test, protected Screen {
 protected:
  Maps() {
    // map and traveller have initialisers at their declarations, so both exist before this body
    // runs.
    map->setDelegate(traveller);
    window->addSubview(map);
    clock.step(0.1);
  }
  void expectNear(CLLocationCoordinate2D one, CLLocationCoordinate2D other, double degrees) {
    EXPECT_NEAR(one.latitude, other.latitude, degrees);
    // Longitudes are compared around the globe: 179 and -179 differ by 358, which remainder turns
    // into -2.
    EXPECT_NEAR(std::remainder(one.longitude - other.longitude, 360), 0, degrees);
  }
  CLLocationCoordinate2D at(CGPoint point) { return map->convertPointToCoordinateFromView(point, map); }
  // Empties the record too, so the next check sees only the calls that come after this one.
  std::string takeCalls() { return std::exchange(traveller->calls, {}); }

  Ref<MKMapView> map = make<MKMapView>(CGRectMake(0, 0, 320, 480));
  Ref<Traveller> traveller = make<Traveller>();
};

TEST_F(Maps, ShowTheCompleteRegion) {
  // The fixed seed gives the same regions on each run.
  std::mt19937 random(1);
  std::uniform_real_distribution<double> part(0, 1);
  for (int i = 0; i < 300; ++i) {
    // The exponent runs from -3.5 to 1.5, so the spans lie between about 0.0003 and 31.6 degrees,
    // with small ones as likely as large ones. With centres up to 60 degrees, the upper edge stays
    // below 76 degrees of latitude.
    double width = std::pow(10, part(random) * 5 - 3.5), height = std::pow(10, part(random) * 5 - 3.5);
    map->setFrame(CGRectMake(0, 0, 200 + 800 * part(random), 200 + 800 * part(random)));
    MKCoordinateRegion region{{120 * part(random) - 60, 360 * part(random) - 180}, {height, width}};
    map->setRegion(region);
    auto visibleRegion = map->region();
    expectNear(visibleRegion.center, region.center, 1e-9);
    // The region rarely has the proportions of the map, which may therefore show more than was
    // asked for, but not less.
    EXPECT_GE(visibleRegion.span.latitudeDelta, height * (1 - 1e-6));
    EXPECT_GE(visibleRegion.span.longitudeDelta, width * (1 - 1e-6));
    // Setting the region that is already visible must not zoom out again, otherwise saving and
    // restoring it repeatedly would drift.
    map->setRegion(visibleRegion);
    EXPECT_NEAR(map->region().span.longitudeDelta, visibleRegion.span.longitudeDelta,
                1e-6 * visibleRegion.span.longitudeDelta);
    // This corner can lie beyond -180 degrees, up to about -196, and must still be found on the
    // visible part of the map.
    CLLocationCoordinate2D corner{region.center.latitude + height / 2, region.center.longitude - width / 2};
    auto point = map->convertCoordinateToPointToView(corner, map);
    EXPECT_TRUE(CGRectContainsPoint(CGRectInset(map->bounds(), -0.01, -0.01), point)) << point.x << " " << point.y;
    expectNear(at(point), corner, 1e-6);
  }
  map->setRegion({{45.5, -73.6}, {0, 0}});
  EXPECT_GT(map->region().span.longitudeDelta, 0) << "the map must stop at its largest scale";
  // These have a latitude that is not a number, a longitude beyond 180 and a negative span. The
  // check after the loop shows that a refused region leaves the map where it was.
  for (MKCoordinateRegion invalidRegion :
       {MKCoordinateRegion{{std::nan(""), 0}, {1, 1}}, {{0, 200}, {1, 1}}, {{0, 0}, {-1, 1}}})
    EXPECT_THROW(map->setRegion(invalidRegion), NSException);
  expectNear(map->centerCoordinate(), {45.5, -73.6}, 1e-9);
}

TEST_F(Maps, ShowTheRegionThatWasSetBeforeTheyHadASize) {
  auto unsizedMap = make<MKMapView>();
  unsizedMap->setRegion({{45, 10}, {2, 2}});
  unsizedMap->setFrame(CGRectMake(0, 0, 320, 480));
  unsizedMap->layoutIfNeeded();
  expectNear(unsizedMap->region().center, {45, 10}, 1e-9);
  // Near 45 degrees, 2 degrees of latitude take as much room as about 2.85 of longitude. The map
  // is 1.5 times as high as it is wide and has room for 3, so the width decides and the span is
  // exactly the 2 that were asked for.
  EXPECT_NEAR(unsizedMap->region().span.longitudeDelta, 2, 1e-6);
}

TEST_F(Maps, MoveWithFingersAndZoomAroundThePointer) {
  map->setRegion({{45, 10}, {20, 20}});
  // Setting the region may have counted as a change, so counting starts again here.
  traveller->starts = traveller->ends = 0;
  finger.down({100, 100});
  finger.move({115, 100});
  // Taken after the first 15 points, because a drag may need some distance before the map starts
  // to follow.
  auto heldCoordinate = at({115, 100});
  finger.move({200, 300}, 0.3);
  expectNear(at({200, 300}), heldCoordinate, 1e-6);

  Finger other(clock, 1);
  other.down({100, 300});
  other.move({80, 300});
  auto first = at({200, 300}), second = at({80, 300});
  // The fingers go from 120 to 240 points apart, which doubles the scale, while each coordinate
  // has to stay under its finger. At about 0.06 degrees of longitude a point, the tolerance of 0.5
  // is some eight points.
  other.move({40, 300});
  finger.move({280, 300});
  expectNear(at({280, 300}), first, 0.5);
  expectNear(at({40, 300}), second, 0.5);
  EXPECT_EQ(traveller->ends, 0);
  other.up(0.3);
  finger.up(0.3);
  EXPECT_EQ(traveller->starts, 1);
  EXPECT_EQ(traveller->ends, 1) << "both fingers together must cause a single change";

  auto belowPointer = at({60, 400});
  double previousWidth = map->region().span.longitudeDelta;
  // Four wheel events at intervals of 0.05 seconds must be reported as one change, which has ended
  // after the wheel has rested for a second.
  for (int i = 0; i < 4; ++i) {
    DesktopInput::wheel({{60, 400}, {0, 60}});
    clock.step(0.05);
  }
  EXPECT_LT(map->region().span.longitudeDelta, previousWidth / 1.8);
  expectNear(at({60, 400}), belowPointer, 1e-6);
  clock.step(1);
  EXPECT_EQ(traveller->ends, 2);

  // 100 points in 0.1 seconds make a flick, after which the map goes on moving without the finger.
  // The next touch has to stop it.
  finger.drag({100, 100}, {200, 100}, 0.1);
  clock.step(0.1);
  auto center = map->convertCoordinateToPointToView({45, 10}, map);
  finger.down({100, 100});
  clock.step(1);
  auto stoppedRegion = map->region();
  clock.step(1);
  EXPECT_EQ(map->region(), stoppedRegion) << "a finger must stop the movement";
  finger.up();
  EXPECT_NE(center.x, 0);
}

TEST_F(Maps, SelectTappedAnnotations) {
  auto lyon = make<Town>(45.76, 4.84, "Lyon"), turin = make<Town>(45.07, 7.69, "Turin");
  turin->setSubtitle("Two cinemas");
  map->setRegion({{45.5, 6}, {5, 5}});
  map->addAnnotations(arrayOf(lyon, turin));
  clock.step(0.1);
  auto tap = [&](const Ref<Town>& town) {
    auto point = map->convertCoordinateToPointToView(town->coordinate(), nullptr);
    // The pin stands above its coordinate, so the tap goes 25 points higher. Converting to nullptr
    // gives coordinates of the window, where the finger moves.
    finger.tap({point.x, point.y - 25});
    clock.step(1);
  };
  tap(lyon);
  // A tap on an annotation that is selected already must cause no further call.
  tap(lyon);
  EXPECT_EQ(takeCalls(), "+Lyon ");
  auto button = make<UIButton>(CGRectMake(0, 0, 30, 30));
  map->viewForAnnotation(turin)->setRightCalloutAccessoryView(button);
  tap(turin);
  EXPECT_EQ(takeCalls(), "-Lyon +Turin ");
  EXPECT_TRUE(equal(map->selectedAnnotations(), arrayOf(turin)));
  finger.tap(button->convertPointToView({15, 15}, nullptr));
  clock.step(1);
  EXPECT_EQ(takeCalls(), "!Turin ") << "a tap on the callout must keep the selection";
  finger.tap({20, 460});
  clock.step(1);
  EXPECT_EQ(takeCalls(), "-Turin ");
  map->selectAnnotationAnimated(lyon, false);
  // Removing a selected annotation must also take it out of the selection.
  map->removeAnnotation(lyon);
  EXPECT_EQ(map->selectedAnnotations()->count(), 0u);
}

TEST_F(Maps, KeepACalloutVisibleWhenTheyAreResized) {
  // The map shows longitudes 3.5 to 8.5, so the town is at (8.4 - 3.5) / 5 x 320 = 314 points,
  // close to the right edge. Its callout fits only if the map moves.
  auto town = make<Town>(45.5, 8.4, "A town with a rather long name");
  map->setRegion({{45.5, 6}, {5, 5}});
  map->addAnnotation(town);
  auto isCalloutVisible = [&] {
    clock.step(1);
    auto view = map->viewForAnnotation(town);
    // The union equals the bounds only if the callout sticks out on no side.
    return CGRectUnion(map->bounds(), view->convertRectToView(view->calloutFrame(), map)) == map->bounds();
  };
  map->selectAnnotationAnimated(town, true);
  clock.step(0.1);
  for (auto size : {CGSize{320, 440}, {480, 320}, {280, 300}, {320, 480}}) {
    map->setFrame({{}, size});
    EXPECT_TRUE(isCalloutVisible()) << size.width << " by " << size.height;
  }
  // Moves the town 200 points to the right, off the map. After that, a new size must keep the
  // centre that the user chose instead of bringing the callout back.
  finger.drag({100, 100}, {300, 100}, 0.5);
  EXPECT_FALSE(isCalloutVisible());
  auto center = map->centerCoordinate();
  map->setFrame(CGRectMake(0, 0, 300, 400));
  EXPECT_FALSE(isCalloutVisible());
  expectNear(map->centerCoordinate(), center, 1e-6);
}

TEST_F(Maps, SkipInvalidAnnotations) {
  Log log;
  // The first has no valid latitude and the second is no annotation, which gives one log line
  // each. The valid one comes last to show that the map goes on after the others.
  map->addAnnotations(arrayOf(make<Town>(std::nan(""), 2, "Nowhere"), make<UIView>(), make<Town>(0, 0, "Somewhere")));
  clock.step(0.1);
  EXPECT_EQ(log.lines.size(), 2u);
  EXPECT_TRUE(map->viewForAnnotation(map->annotations()->lastObject()));
}

// Drags, pinches, moves, changes and rotates the map at random. At the end every annotation must be at its position.
TEST_F(Maps, KeepAnnotationsInPlaceAfterRandomSteps) {
  // The walks share one map, so each starts with the annotations, the selection and the region
  // that the previous one left.
  for (unsigned seed = 0; seed < 40; ++seed) {
    std::mt19937 random(seed);
    auto randomBelow = [&](int count) { return int(random() % unsigned(count)); };
    auto randomPoint = [&] { return CGPoint{CGFloat(randomBelow(300)), CGFloat(randomBelow(280))}; };
    Finger other(clock, 1);
    std::string walk;
    for (int i = 0; i < 30; ++i) {
      int step = randomBelow(11);
      // Steps 0 to 10 become the letters a to k. A failure prints them together with the seed,
      // which shows the kinds of steps that led to it.
      walk += char('a' + step);
      auto annotations = map->annotations();
      auto annotation = annotations->count() ? annotations[size_t(randomBelow(int(annotations->count())))] : nullptr;
      if (step == 0) finger.down(randomPoint());
      if (step == 1) finger.glide(randomPoint(), 0.01 * randomBelow(30));
      if (step == 2) finger.up();
      if (step == 3) other.down(randomPoint());
      if (step == 4) other.glide(randomPoint(), 0.01 * randomBelow(30));
      if (step == 5) other.up();
      if (step == 6) DesktopInput::wheel({randomPoint(), {0, CGFloat(randomBelow(200) - 100)}, randomBelow(2) == 0});
      if (step == 7)
        map->setRegionAnimated({{CGFloat(randomBelow(120) - 60), CGFloat(randomBelow(360) - 180)},
                                {1.0 + randomBelow(60), 1.0 + randomBelow(60)}},
                               randomBelow(2));
      if (step == 8) map->addAnnotation(make<Town>(randomBelow(160) - 80, randomBelow(360) - 180, format("%d", i)));
      if (step == 9 && annotation)
        randomBelow(2) ? map->removeAnnotation(annotation) : map->selectAnnotationAnimated(annotation, randomBelow(2));
      if (step == 10) map->setFrame(CGRectMake(0, 0, randomBelow(2) ? 320 : 480, randomBelow(2) ? 480 : 300));
      clock.step(0.01 * randomBelow(60));
    }
    // A walk can end with a finger down or the map still moving. After both fingers are up and
    // three seconds have passed, each change that started must have ended.
    finger.up();
    other.up();
    clock.step(3);
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", walk " << walk);
    ASSERT_EQ(traveller->starts, traveller->ends);
    auto annotations = map->annotations();
    size_t views = 0;
    for (auto& annotation : annotations) {
      auto at = map->convertCoordinateToPointToView(coordinateOfAnnotation(annotation), map);
      auto view = map->viewForAnnotation(annotation);
      // An annotation within the bounds must have a view; one outside may have a view or not.
      if (CGRectContainsPoint(map->bounds(), at)) {
        ASSERT_TRUE(view);
      }
      if (!view) continue;
      ++views;
      // centerOffset leads from the point of the coordinate to the centre of the view, so
      // subtracting it gives that point again.
      ASSERT_NEAR(view->center().x - view->centerOffset().x, at.x, 1);
      ASSERT_NEAR(view->center().y - view->centerOffset().y, at.y, 1);
      ASSERT_EQ(view->isSelected(), map->selectedAnnotations()->containsObject(annotation));
      ASSERT_EQ(view->subviews()->count(), view->isSelected() ? 1u : 0u) << "a callout";
    }
    // Finds views that removed annotations left behind, since each subview has to be one of those
    // counted above.
    ASSERT_EQ(map->subviews()->count(), views);
  }
}

// ---- the user's location

class FakeLocationSource : public LocationSource {
 public:
  // The object acts as the source for as long as it exists. There is one replacement at a time, so
  // a second object would take over from the first.
  FakeLocationSource() { replacement = this; }
  ~FakeLocationSource() override { replacement = nullptr; }
  bool isEnabled() override { return true; }
  void start(double) override { isRunning = true; }
  void stop() override { isRunning = false; }
  void setLocation(double latitude, double longitude) { notifyLocation(make<CLLocation>(latitude, longitude)); }
  bool isRunning = false;
};

TEST_F(Maps, ShowTheUsersLocationOnceItIsKnown) {
  FakeLocationSource source;
  map->setShowsUserLocation(true);
  EXPECT_TRUE(source.isRunning);
  // Switching the location on adds no annotation yet; the first known location does.
  EXPECT_EQ(map->annotations()->count(), 0u);
  source.setLocation(45.5, -73.6);
  clock.step(0.1);
  EXPECT_EQ(takeCalls(), "here ");
  EXPECT_TRUE(equal(map->annotations(), arrayOf(map->userLocation())));
  EXPECT_EQ(map->userLocation()->coordinate(), (CLLocationCoordinate2D{45.5, -73.6}));
  // This comes before the end of the test, where source is destroyed while the fixture's map still
  // exists.
  map->setShowsUserLocation(false);
  EXPECT_FALSE(source.isRunning);
  EXPECT_EQ(map->annotations()->count(), 0u);
}

}  // namespace
