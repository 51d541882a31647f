#include <cmath>
#include <random>

#include "platform/MapKit/MKCalloutView.h"
#include "platform/MapKit/MKMapView.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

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
  void mapViewRegionWillChangeAnimated(Map, bool) override { ++will; }
  void mapViewRegionDidChangeAnimated(Map, bool) override { ++did; }
  void mapViewDidSelectAnnotationView(Map, View view) override { note("+", view); }
  void mapViewDidDeselectAnnotationView(Map, View view) override { note("-", view); }
  void mapViewDidUpdateUserLocation(Map, const Ref<MKUserLocation>&) override { told += "here "; }
  void mapViewAnnotationViewCalloutAccessoryControlTapped(Map, View view, const Ref<UIControl>&) override {
    note("!", view);
  }
  void note(const char* what, View view) { told += what + textOfAnnotation(view->annotation(), "title")->utf8() + " "; }
  int will = 0, did = 0;
  std::string told;
};
IMPLEMENT(Traveller)

class Maps : public testing::Test, protected Screen {
 protected:
  Maps() {
    map->setDelegate(traveller);
    window->addSubview(map);
    clock.step(0.1);
  }
  void expectNear(CLLocationCoordinate2D one, CLLocationCoordinate2D other, double degrees) {
    EXPECT_NEAR(one.latitude, other.latitude, degrees);
    EXPECT_NEAR(std::remainder(one.longitude - other.longitude, 360), 0, degrees);
  }
  CLLocationCoordinate2D at(CGPoint point) { return map->convertPointToCoordinateFromView(point, map); }
  std::string told() { return std::exchange(traveller->told, {}); }

  Ref<MKMapView> map = make<MKMapView>(CGRectMake(0, 0, 320, 480));
  Ref<Traveller> traveller = make<Traveller>();
};

TEST_F(Maps, ShowARegionWhole) {
  std::mt19937 random(1);
  std::uniform_real_distribution<double> part(0, 1);
  for (int i = 0; i < 300; ++i) {
    double wide = std::pow(10, part(random) * 5 - 3.5), high = std::pow(10, part(random) * 5 - 3.5);
    map->setFrame(CGRectMake(0, 0, 200 + 800 * part(random), 200 + 800 * part(random)));
    MKCoordinateRegion asked{{120 * part(random) - 60, 360 * part(random) - 180}, {high, wide}};
    map->setRegion(asked);
    auto shown = map->region();
    expectNear(shown.center, asked.center, 1e-9);
    EXPECT_GE(shown.span.latitudeDelta, high * (1 - 1e-6));
    EXPECT_GE(shown.span.longitudeDelta, wide * (1 - 1e-6));
    map->setRegion(shown);
    EXPECT_NEAR(map->region().span.longitudeDelta, shown.span.longitudeDelta, 1e-6 * shown.span.longitudeDelta);
    CLLocationCoordinate2D corner{asked.center.latitude + high / 2, asked.center.longitude - wide / 2};
    auto point = map->convertCoordinateToPointToView(corner, map);
    EXPECT_TRUE(CGRectContainsPoint(CGRectInset(map->bounds(), -0.01, -0.01), point)) << point.x << " " << point.y;
    expectNear(at(point), corner, 1e-6);
  }
  map->setRegion({{45.5, -73.6}, {0, 0}});
  EXPECT_GT(map->region().span.longitudeDelta, 0) << "the nearest that it goes";
  for (MKCoordinateRegion none : {MKCoordinateRegion{{std::nan(""), 0}, {1, 1}}, {{0, 200}, {1, 1}}, {{0, 0}, {-1, 1}}})
    EXPECT_THROW(map->setRegion(none), NSException);
  expectNear(map->centerCoordinate(), {45.5, -73.6}, 1e-9);
}

TEST_F(Maps, ShowTheRegionThatWasSetBeforeTheyHadASize) {
  auto later = make<MKMapView>();
  later->setRegion({{45, 10}, {2, 2}});
  later->setFrame(CGRectMake(0, 0, 320, 480));
  later->layoutIfNeeded();
  expectNear(later->region().center, {45, 10}, 1e-9);
  EXPECT_NEAR(later->region().span.longitudeDelta, 2, 1e-6);
}

TEST_F(Maps, StayUnderTheFingersAndThePointer) {
  map->setRegion({{45, 10}, {20, 20}});
  traveller->will = traveller->did = 0;
  finger.down({100, 100});
  finger.move({115, 100});
  auto held = at({115, 100});
  finger.move({200, 300}, 0.3);
  expectNear(at({200, 300}), held, 1e-6);

  Finger other(clock, 1);
  other.down({100, 300});
  other.move({80, 300});
  auto one = at({200, 300}), two = at({80, 300});
  other.move({40, 300});
  finger.move({280, 300});
  expectNear(at({280, 300}), one, 0.5);
  expectNear(at({40, 300}), two, 0.5);
  EXPECT_EQ(traveller->did, 0);
  other.up(0.3);
  finger.up(0.3);
  EXPECT_EQ(traveller->will, 1);
  EXPECT_EQ(traveller->did, 1) << "fingers move it once, whatever they do";

  auto below = at({60, 400});
  double before = map->region().span.longitudeDelta;
  for (int i = 0; i < 4; ++i) {
    DesktopInput::wheel({{60, 400}, {0, 60}});
    clock.step(0.05);
  }
  EXPECT_LT(map->region().span.longitudeDelta, before / 1.8);
  expectNear(at({60, 400}), below, 1e-6);
  clock.step(1);
  EXPECT_EQ(traveller->did, 2);

  finger.drag({100, 100}, {200, 100}, 0.1);
  clock.step(0.1);
  auto center = map->convertCoordinateToPointToView({45, 10}, map);
  finger.down({100, 100});
  clock.step(1);
  auto caught = map->region();
  clock.step(1);
  EXPECT_EQ(map->region(), caught) << "a finger stops it";
  finger.up();
  EXPECT_NE(center.x, 0);
}

TEST_F(Maps, SelectWhatIsTapped) {
  auto lyon = make<Town>(45.76, 4.84, "Lyon"), turin = make<Town>(45.07, 7.69, "Turin");
  turin->setSubtitle("Two cinemas");
  map->setRegion({{45.5, 6}, {5, 5}});
  map->addAnnotations(arrayOf(lyon, turin));
  clock.step(0.1);
  auto tap = [&](const Ref<Town>& town) {
    auto place = map->convertCoordinateToPointToView(town->coordinate(), nullptr);
    finger.tap({place.x, place.y - 25});
    clock.step(1);
  };
  tap(lyon);
  tap(lyon);
  EXPECT_EQ(told(), "+Lyon ");
  auto button = make<UIButton>(CGRectMake(0, 0, 30, 30));
  map->viewForAnnotation(turin)->setRightCalloutAccessoryView(button);
  tap(turin);
  EXPECT_EQ(told(), "-Lyon +Turin ");
  EXPECT_TRUE(equal(map->selectedAnnotations(), arrayOf(turin)));
  finger.tap(button->convertPointToView({15, 15}, nullptr));
  clock.step(1);
  EXPECT_EQ(told(), "!Turin ") << "its callout leaves it selected";
  finger.tap({20, 460});
  clock.step(1);
  EXPECT_EQ(told(), "-Turin ");
  map->selectAnnotationAnimated(lyon, false);
  map->removeAnnotation(lyon);
  EXPECT_EQ(map->selectedAnnotations()->count(), 0u);
}

TEST_F(Maps, SkipWhatLiesNowhere) {
  Log log;
  map->addAnnotations(arrayOf(make<Town>(std::nan(""), 2, "Nowhere"), make<UIView>(), make<Town>(0, 0, "Somewhere")));
  clock.step(0.1);
  EXPECT_EQ(log.lines.size(), 2u);
  EXPECT_TRUE(map->viewForAnnotation(map->annotations()->lastObject()));
}

// Drags, pinches, moves, changes and rotates the map at random. At the end every annotation must be at its position.
TEST_F(Maps, ComeToRestWithEveryMarkInItsPlace) {
  for (unsigned seed = 0; seed < 40; ++seed) {
    std::mt19937 random(seed);
    auto any = [&](int count) { return int(random() % unsigned(count)); };
    auto place = [&] { return CGPoint{CGFloat(any(300)), CGFloat(any(280))}; };
    Finger other(clock, 1);
    std::string walk;
    for (int i = 0; i < 30; ++i) {
      int step = any(11);
      walk += char('a' + step);
      auto all = map->annotations();
      auto one = all->count() ? all[size_t(any(int(all->count())))] : nullptr;
      if (step == 0) finger.down(place());
      if (step == 1) finger.glide(place(), 0.01 * any(30));
      if (step == 2) finger.up();
      if (step == 3) other.down(place());
      if (step == 4) other.glide(place(), 0.01 * any(30));
      if (step == 5) other.up();
      if (step == 6) DesktopInput::wheel({place(), {0, CGFloat(any(200) - 100)}, any(2) == 0});
      if (step == 7)
        map->setRegionAnimated({{CGFloat(any(120) - 60), CGFloat(any(360) - 180)}, {1.0 + any(60), 1.0 + any(60)}},
                               any(2));
      if (step == 8) map->addAnnotation(make<Town>(any(160) - 80, any(360) - 180, format("%d", i)));
      if (step == 9 && one) any(2) ? map->removeAnnotation(one) : map->selectAnnotationAnimated(one, any(2));
      if (step == 10) map->setFrame(CGRectMake(0, 0, any(2) ? 320 : 480, any(2) ? 480 : 300));
      clock.step(0.01 * any(60));
    }
    finger.up();
    other.up();
    clock.step(3);
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", walk " << walk);
    ASSERT_EQ(traveller->will, traveller->did);
    auto all = map->annotations();
    size_t views = 0;
    for (auto& annotation : all) {
      auto at = map->convertCoordinateToPointToView(coordinateOfAnnotation(annotation), map);
      auto view = map->viewForAnnotation(annotation);
      if (CGRectContainsPoint(map->bounds(), at)) {
        ASSERT_TRUE(view);
      }
      if (!view) continue;
      ++views;
      ASSERT_NEAR(view->center().x - view->centerOffset().x, at.x, 1);
      ASSERT_NEAR(view->center().y - view->centerOffset().y, at.y, 1);
      ASSERT_EQ(view->isSelected(), map->selectedAnnotations()->containsObject(annotation));
      ASSERT_EQ(view->subviews()->count(), view->isSelected() ? 1u : 0u) << "a callout";
    }
    ASSERT_EQ(map->subviews()->count(), views);
  }
}

// ---- the user's location

class Here : public LocationSource {
 public:
  Here() { replacement = this; }
  ~Here() override { replacement = nullptr; }
  bool isEnabled() override { return true; }
  void start(double) override { runs = true; }
  void stop() override { runs = false; }
  void tell(double latitude, double longitude) { notifyLocation(make<CLLocation>(latitude, longitude)); }
  bool runs = false;
};

TEST_F(Maps, ShowWhereTheViewerIsOnceThatIsKnown) {
  Here here;
  map->setShowsUserLocation(true);
  EXPECT_TRUE(here.runs);
  EXPECT_EQ(map->annotations()->count(), 0u);
  here.tell(45.5, -73.6);
  clock.step(0.1);
  EXPECT_EQ(told(), "here ");
  EXPECT_TRUE(equal(map->annotations(), arrayOf(map->userLocation())));
  EXPECT_EQ(map->userLocation()->coordinate(), (CLLocationCoordinate2D{45.5, -73.6}));
  map->setShowsUserLocation(false);
  EXPECT_FALSE(here.runs);
  EXPECT_EQ(map->annotations()->count(), 0u);
}

}  // namespace
