#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UILabel.h"
#include "platform/UIKit/Views/UIWindow.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

// Prints a rectangle's numbers when an expectation fails.
void PrintTo(const CGRect& r, std::ostream* out) {
  *out << r.origin.x << " " << r.origin.y << " " << r.size.width << " " << r.size.height;
}
void PrintTo(const CGPoint& p, std::ostream* out) { *out << p.x << " " << p.y; }

namespace {

using Names = std::vector<std::string>;

// A view that records the calls that it receives.
class Witness : public UIView {
  OBJECT(Witness, UIView)
  void willMoveToWindow(const Ref<UIWindow>& w) override { told.push_back(w ? "will enter" : "will leave"); }
  void didMoveToWindow() override { told.push_back(window() ? "entered" : "left"); }
  void willMoveToSuperview(const Ref<UIView>& v) override { told.push_back(v ? "will move" : "will go"); }
  void didMoveToSuperview() override { told.push_back(superview() ? "moved" : "gone"); }
  void didAddSubview(const Ref<UIView>&) override { told.push_back("added"); }
  void willRemoveSubview(const Ref<UIView>&) override { told.push_back("will remove"); }
  void layoutSubviews() override {
    UIView::layoutSubviews();
    told.push_back("layout");
    if (arrange) arrange(*this);
  }
  bool canBecomeFirstResponder() const override { return true; }

  std::function<void(Witness&)> arrange;
  Names told;
};
IMPLEMENT(Witness)

Ref<UIView> view(CGFloat x, CGFloat y, CGFloat width, CGFloat height, UIView* in = nullptr) {
  auto v = make<UIView>(CGRectMake(x, y, width, height));
  if (in) in->addSubview(v);
  return v;
}
std::string order(const UIView& of) {
  std::string tags;
  for (auto& v : of.subviews()) tags += std::to_string(as<UIView>(v)->tag());
  return tags;
}

class EndingView : public UIView {
  OBJECT(EndingView, UIView)
  void dealloc() override {
    endedOnMain = NSThread::isMainThread();
    super::dealloc();
  }
  static inline int endedOnMain;
};
IMPLEMENT(EndingView)

TEST(View, EndsOnTheMainThreadWhoeverHadItLast) {
  SteppedClock clock;
  auto queue = make<DispatchQueue>("answers");
  std::function<void(std::function<void()>)> elsewhere[] = {[](auto work) { std::thread(std::move(work)).join(); },
                                                            [&](auto work) {
                                                              queue->async(std::move(work));
                                                              queue->sync([] {});
                                                            }};
  for (auto& run : elsewhere) {
    EndingView::endedOnMain = -1;
    auto view = make<EndingView>();
    Weak<UIView> known = view;
    run([view = std::move(view)]() mutable { view = nullptr; });
    EXPECT_EQ(EndingView::endedOnMain, -1);
    clock.step();
    EXPECT_EQ(EndingView::endedOnMain, 1);
    EXPECT_FALSE(known.get());
  }
}

TEST(Views, KeepFrameBoundsCenterAndTransformInStep) {
  auto v = view(10, 20, 100, 50);
  EXPECT_EQ(v->center(), CGPointMake(60, 45));
  v->setCenter({100, 100});
  EXPECT_EQ(v->frame(), CGRectMake(50, 75, 100, 50));
  v->setBounds(CGRectMake(5, 5, 20, 10));
  EXPECT_EQ(v->frame(), CGRectMake(90, 95, 20, 10));

  v->setTransform(CGAffineTransformMakeRotation(M_PI / 2));
  EXPECT_EQ(v->frame(), CGRectMake(95, 90, 10, 20));
  v->setFrame(CGRectMake(0, 0, 1024, 768));  // a list that scrolls sideways is positioned like this
  EXPECT_EQ(v->frame(), CGRectMake(0, 0, 1024, 768));
  EXPECT_EQ(v->bounds(), CGRectMake(5, 5, 768, 1024));

  Log log;
  v->setFrame(CGRectMake(0, 0, 0, NAN));  // invalid: NaN as a height
  v->setBounds(CGRectMake(0, INFINITY, 10, 10));
  EXPECT_EQ(log.lines.size(), 2u);
  EXPECT_EQ(v->frame(), CGRectMake(0, 0, 1024, 768));
}

class ChangeListener : public NSObject {
  OBJECT(ChangeListener, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key key, const Object&, const NSKeyValueChange&,
                                                   const void*) override {
    told += std::string(key) + " ";
  }
  std::string told;
};
IMPLEMENT(ChangeListener)

TEST(Views, TellOfBothRectanglesWhenTheirSizeChanges) {
  auto view = make<UIView>(CGRectMake(0, 0, 10, 10));
  auto listener = make<ChangeListener>();
  for (auto key : {"frame", "bounds"}) view->addObserverForKeyPathOptionsContext(listener, key, 0);
  auto toldAfter = [&](auto change) {
    change();
    return std::exchange(listener->told, {});
  };
  EXPECT_EQ(toldAfter([&] { view->setFrame(CGRectMake(5, 5, 10, 10)); }), "frame ") << "only moved";
  EXPECT_EQ(toldAfter([&] { view->setFrame(CGRectMake(5, 5, 20, 20)); }), "frame bounds ");
  EXPECT_EQ(toldAfter([&] { view->setBounds(CGRectMake(0, 0, 30, 30)); }), "bounds frame ");
  EXPECT_EQ(toldAfter([&] { view->setCenter({1, 1}); }), "frame ");
  EXPECT_EQ(toldAfter([&] { view->setTransform(CGAffineTransformMakeScale(2, 2)); }), "frame ");
}

TEST(Labels, TellOfTheirTextWhateverItIsMadeOf) {
  auto label = make<UILabel>();
  auto listener = make<ChangeListener>();
  label->addObserverForKeyPathOptionsContext(listener, "text", 0);
  label->setText("plain");
  label->setAttributedText(make<NSAttributedString>("with attributes"));
  EXPECT_EQ(listener->told, "text text ");

  label->setFrame(CGRectMake(0, 0, 50, 20));
  label->addObserverForKeyPathOptionsContext(listener, "layer.contents", 0);
  label->layer()->displayIfNeeded();
  EXPECT_EQ(listener->told, "text text layer.contents ") << "and of what is drawn of it";
}

TEST(Views, ConvertBetweenSpaces) {
  auto window = make<UIWindow>(CGRectMake(0, 0, 400, 400));
  auto scrolled = view(10, 10, 200, 200, window.get());
  scrolled->setBounds(CGRectMake(0, 300, 200, 200));
  auto inner = view(20, 320, 50, 50, scrolled.get()), turned = view(200, 200, 100, 100, window.get());
  turned->setTransform(CGAffineTransformMakeRotation(M_PI / 2));
  EXPECT_EQ(inner->convertPointToView({1, 2}, nullptr), CGPointMake(31, 32));
  EXPECT_EQ(inner->convertPointFromView({31, 32}, window), CGPointMake(1, 2));
  EXPECT_EQ(turned->convertRectToView(CGRectMake(0, 0, 10, 20), window), CGRectMake(280, 200, 20, 10));
  EXPECT_EQ(inner->convertRectToView(CGRectMake(0, 0, 5, 5), scrolled), CGRectMake(20, 320, 5, 5));
}

TEST(Views, StandInTheOrderAskedFor) {
  auto parent = view(0, 0, 100, 100);
  Ref<UIView> v[4];
  for (int i = 0; i < 4; ++i) (v[i] = view(0, 0, 10, 10))->setTag(i + 1);
  for (int i = 0; i < 3; ++i) parent->addSubview(v[i]);
  EXPECT_EQ(order(*parent), "123");
  parent->addSubview(v[0]);
  EXPECT_EQ(order(*parent), "231");
  parent->insertSubviewAtIndex(v[3], 99);
  EXPECT_EQ(order(*parent), "2314");
  parent->insertSubviewAtIndex(v[1], 2);  // the index doesn't count the view itself
  EXPECT_EQ(order(*parent), "3124");
  parent->insertSubviewBelowSubview(v[3], v[0]);
  EXPECT_EQ(order(*parent), "3412");
  parent->insertSubviewAboveSubview(v[2], v[0]);
  EXPECT_EQ(order(*parent), "4132");
  parent->exchangeSubviewAtIndexWithSubviewAtIndex(3, 0);
  EXPECT_EQ(order(*parent), "2134");
  parent->sendSubviewToBack(v[3]);
  parent->bringSubviewToFront(v[1]);
  EXPECT_EQ(order(*parent), "4132");
  auto layers = parent->layer()->sublayers();
  for (size_t i = 0; i < 4; ++i) EXPECT_EQ((*layers)[i], as<UIView>(parent->subviews()[i])->layer());
  EXPECT_EQ(parent->viewWithTag(3), v[2]);

  Log log;
  v[0]->addSubview(parent);
  EXPECT_TRUE(log.has("can't contain itself"));
  EXPECT_FALSE(parent->superview());
}

TEST(Views, AreToldWhereTheyMove) {
  auto window = make<UIWindow>(CGRectMake(0, 0, 400, 400));
  auto parent = make<Witness>(), child = make<Witness>();
  parent->addSubview(child);
  window->addSubview(parent);
  EXPECT_EQ(parent->told, (Names{"added", "will enter", "will move", "entered", "moved"}));
  EXPECT_EQ(child->told, (Names{"will move", "moved", "will enter", "entered"}));
  parent->told.clear(), child->told.clear();
  EXPECT_TRUE(child->becomeFirstResponder());
  EXPECT_EQ(window->firstResponder(), child);
  parent->removeFromSuperview();
  EXPECT_FALSE(window->firstResponder());
  EXPECT_EQ(parent->told, (Names{"will leave", "will go", "left", "gone"}));
  EXPECT_EQ(child->told, (Names{"will leave", "left"}));
  EXPECT_FALSE(child->becomeFirstResponder());
}

TEST(Views, FollowTheirSuperviewsSizeAsTheirMaskSays) {
  struct {
    int mask;
    CGFloat x, width;
  } cases[] = {{0, 10, 30}, {1, 110, 30}, {2, 10, 130}, {4, 10, 30}, {5, 24.285714285714286, 30}, {7, 20, 60}};
  for (auto& c : cases) {
    auto parent = view(0, 0, 100, 100), child = view(10, 0, 30, 100, parent.get());
    child->setAutoresizingMask(UIViewAutoresizing(c.mask));
    parent->setFrame(CGRectMake(0, 0, 200, 100));
    EXPECT_NEAR(child->frame().origin.x, c.x, 1e-9) << c.mask;
    EXPECT_NEAR(child->frame().size.width, c.width, 1e-9) << c.mask;
  }
  auto parent = view(0, 0, 0, 0), child = view(0, 0, 0, 0, parent.get());
  child->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  parent->setFrame(CGRectMake(0, 0, 320, 480));
  EXPECT_EQ(child->frame(), CGRectMake(0, 0, 320, 480));
}

TEST(Layout, RunsOnceFromTheOutsideInAndSettles) {
  auto parent = make<Witness>(CGRectMake(0, 0, 100, 100)), child = make<Witness>(CGRectMake(0, 0, 50, 50));
  parent->addSubview(child);
  parent->arrange = [&](Witness& w) {
    w.addSubview(child);
    child->setNeedsLayout();
    child->setFrame({{0, 0}, w.bounds().size});
    if (w.subviews()->count() < 3) w.addSubview(make<UIView>());
  };
  child->arrange = [](Witness& w) { w.superview()->setNeedsLayout(); };  // would never end without a limit
  {
    Log log;
    parent->layoutIfNeeded();
    EXPECT_TRUE(log.has("doesn't settle"));
  }
  child->arrange = nullptr;
  parent->layoutIfNeeded();
  parent->told.clear(), child->told.clear();

  parent->setFrame(CGRectMake(7, 7, 100, 100));  // moving a view without resizing it needs no layout
  parent->layoutIfNeeded();
  EXPECT_TRUE(parent->told.empty());
  parent->setFrame(CGRectMake(7, 7, 80, 80));
  parent->setNeedsLayout();
  child->layoutIfNeeded();  // outer views are laid out first
  EXPECT_EQ(parent->told, Names{"layout"});
  EXPECT_EQ(child->told, Names{"layout"});
  EXPECT_EQ(child->frame(), CGRectMake(0, 0, 80, 80));
}

class Tinted : public UIView {
  OBJECT(Tinted, UIView)
  void tintColorDidChange() override { ++changes; }
  int changes = 0;
};
IMPLEMENT(Tinted)

TEST(Views, HearOfTheTintThatTheyMoveInto) {
  auto view = make<Tinted>();
  auto plain = make<UIView>(), red = make<UIView>();
  red->setTintColor(UIColor::redColor());
  plain->addSubview(view);
  EXPECT_EQ(view->changes, 0);
  red->addSubview(view);
  EXPECT_EQ(view->changes, 1);
}

class Shy : public UIView {
  OBJECT(Shy, UIView)
  void hideLater(bool hidden) { asked = hidden; }
  OPERATION("hideLater:", hideLater)
  bool asked = false;
};
IMPLEMENT(Shy)

TEST(Exchange, ByTwoNamesReachesTheSettersOfProperties) {
  exchangeOperations(Shy::theClass(), "setHidden:", "hideLater:");
  auto view = make<Shy>();
  view->setHidden(true);
  EXPECT_TRUE(view->asked && !view->hidden());
}

class Hooked : public UIView {
  OBJECT(Hooked, UIView)
  std::string ran;
};
IMPLEMENT(Hooked)

TEST(Views, LetOthersHookIntoThem) {
  using Init = void (UIView::*)();
  using InitWithFrame = void (UIView::*)(CGRect);
  static const bool once =
      exchange<Hooked, Init(&UIView::init)>([](Hooked& v, auto& former) {
        former();
        v.ran += "init ";
      }) &&
      exchange<Hooked, InitWithFrame(&UIView::init)>([](Hooked& v, auto& former, CGRect frame) {
        former(frame);
        v.ran += "initWithFrame ";
      }) &&
      exchange<Hooked, &UIView::setHidden>([](Hooked& v, auto& former, bool hidden) {
        if (hidden == v.hidden()) return;
        former(hidden);
        v.ran += "setHidden ";
      }) &&
      exchange<Hooked, &UIView::layoutSubviews>([](Hooked& v, auto& former) {
        former();
        v.ran += "layoutSubviews ";
      }) &&
      exchange<Hooked, &UIView::insertSubviewAtIndex>(
          [](Hooked&, auto& former, const Ref<UIView>& view, int64_t index) { former(view, index + 1); }) &&
      exchange<Hooked, &UIView::touchesBeganWithEvent>(
          [](Hooked& v, auto&, const Ref<NSSet>&, const Ref<UIEvent>&) { v.ran += "touchesBegan "; });
  ASSERT_TRUE(once);
  auto hooked = make<Hooked>();
  hooked->setHidden(false);
  hooked->setHidden(true);
  hooked->layoutIfNeeded();
  hooked->touchesBeganWithEvent(nullptr, nullptr);
  EXPECT_EQ(hooked->ran, "initWithFrame init setHidden layoutSubviews touchesBegan ");
  auto behind = make<UIView>(), inFront = make<UIView>();
  hooked->addSubview(behind);
  hooked->insertSubviewAtIndex(inFront, 0);
  EXPECT_EQ(hooked->subviews()->lastObject(), inFront);
}

TEST(Touches, FindTheFrontmostViewThatTakesThem) {
  auto window = make<UIWindow>(CGRectMake(0, 0, 400, 400));
  auto back = view(0, 0, 200, 200, window.get()), front = view(100, 100, 200, 200, window.get());
  auto inFront = view(50, 50, 500, 50, front.get());
  window->setHidden(false);
  auto at = [&](CGFloat x, CGFloat y) { return window->hitTestWithEvent({x, y}, nullptr); };
  EXPECT_EQ(at(10, 10), back);
  EXPECT_EQ(at(160, 160), inFront);
  EXPECT_EQ(at(350, 160), window);  // this part lies outside of its superview
  EXPECT_FALSE(at(400, 10));
  front->setUserInteractionEnabled(false);
  EXPECT_EQ(at(160, 160), back);
  back->setAlpha(0);
  EXPECT_EQ(at(160, 160), window);
}

}  // namespace
