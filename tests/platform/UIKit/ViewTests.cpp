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
class RecordingView : public UIView {
  OBJECT(RecordingView, UIView)
  void willMoveToWindow(const Ref<UIWindow>& w) override { calls.push_back(w ? "will enter" : "will leave"); }
  void didMoveToWindow() override { calls.push_back(window() ? "entered" : "left"); }
  void willMoveToSuperview(const Ref<UIView>& v) override { calls.push_back(v ? "will move" : "will go"); }
  void didMoveToSuperview() override { calls.push_back(superview() ? "moved" : "gone"); }
  void didAddSubview(const Ref<UIView>&) override { calls.push_back("added"); }
  void willRemoveSubview(const Ref<UIView>&) override { calls.push_back("will remove"); }
  void layoutSubviews() override {
    UIView::layoutSubviews();
    calls.push_back("layout");
    if (onLayout) onLayout(*this);
  }
  bool canBecomeFirstResponder() const override { return true; }

  std::function<void(RecordingView&)> onLayout;
  Names calls;
};
IMPLEMENT(RecordingView)

Ref<UIView> view(CGFloat x, CGFloat y, CGFloat width, CGFloat height, UIView* parent = nullptr) {
  auto v = make<UIView>(CGRectMake(x, y, width, height));
  if (parent) parent->addSubview(v);
  return v;
}
std::string tagsInOrder(const UIView& superview) {
  std::string tags;
  for (auto& v : superview.subviews()) tags += std::to_string(as<UIView>(v)->tag());
  return tags;
}

class ViewWithDestructor : public UIView {
  OBJECT(ViewWithDestructor, UIView)
  void dealloc() override {
    wasDestroyedOnMainThread = NSThread::isMainThread();
    super::dealloc();
  }
  static inline int wasDestroyedOnMainThread;
};
IMPLEMENT(ViewWithDestructor)

TEST(View, IsDestroyedOnTheMainThread) {
  SteppedClock clock;
  auto queue = make<DispatchQueue>("answers");
  std::function<void(std::function<void()>)> otherThreads[] = {[](auto block) { std::thread(std::move(block)).join(); },
                                                               [&](auto block) {
                                                                 queue->async(std::move(block));
                                                                 queue->sync([] {});
                                                               }};
  for (auto& run : otherThreads) {
    ViewWithDestructor::wasDestroyedOnMainThread = -1;
    auto view = make<ViewWithDestructor>();
    Weak<UIView> weakView = view;
    run([view = std::move(view)]() mutable { view = nullptr; });
    EXPECT_EQ(ViewWithDestructor::wasDestroyedOnMainThread, -1);
    clock.step();
    EXPECT_EQ(ViewWithDestructor::wasDestroyedOnMainThread, 1);
    EXPECT_FALSE(weakView.get());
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
    calls += std::string(key) + " ";
  }
  std::string calls;
};
IMPLEMENT(ChangeListener)

TEST(Views, ReportFrameAndBoundsWhenTheirSizeChanges) {
  auto view = make<UIView>(CGRectMake(0, 0, 10, 10));
  auto listener = make<ChangeListener>();
  for (auto key : {"frame", "bounds"}) view->addObserverForKeyPathOptionsContext(listener, key, 0);
  auto changesAfter = [&](auto change) {
    change();
    return std::exchange(listener->calls, {});
  };
  EXPECT_EQ(changesAfter([&] { view->setFrame(CGRectMake(5, 5, 10, 10)); }), "frame ") << "only moved";
  EXPECT_EQ(changesAfter([&] { view->setFrame(CGRectMake(5, 5, 20, 20)); }), "frame bounds ");
  EXPECT_EQ(changesAfter([&] { view->setBounds(CGRectMake(0, 0, 30, 30)); }), "bounds frame ");
  EXPECT_EQ(changesAfter([&] { view->setCenter({1, 1}); }), "frame ");
  EXPECT_EQ(changesAfter([&] { view->setTransform(CGAffineTransformMakeScale(2, 2)); }), "frame ");
}

TEST(Labels, ReportPlainAndAttributedTexts) {
  auto label = make<UILabel>();
  auto listener = make<ChangeListener>();
  label->addObserverForKeyPathOptionsContext(listener, "text", 0);
  label->setText("plain");
  label->setAttributedText(make<NSAttributedString>("with attributes"));
  EXPECT_EQ(listener->calls, "text text ");

  label->setFrame(CGRectMake(0, 0, 50, 20));
  label->addObserverForKeyPathOptionsContext(listener, "layer.contents", 0);
  label->layer()->displayIfNeeded();
  EXPECT_EQ(listener->calls, "text text layer.contents ") << "the drawn contents must be reported, too";
}

TEST(Views, ConvertBetweenSpaces) {
  auto window = make<UIWindow>(CGRectMake(0, 0, 400, 400));
  auto scrolledView = view(10, 10, 200, 200, window.get());
  scrolledView->setBounds(CGRectMake(0, 300, 200, 200));
  auto inner = view(20, 320, 50, 50, scrolledView.get()), rotatedView = view(200, 200, 100, 100, window.get());
  rotatedView->setTransform(CGAffineTransformMakeRotation(M_PI / 2));
  EXPECT_EQ(inner->convertPointToView({1, 2}, nullptr), CGPointMake(31, 32));
  EXPECT_EQ(inner->convertPointFromView({31, 32}, window), CGPointMake(1, 2));
  EXPECT_EQ(rotatedView->convertRectToView(CGRectMake(0, 0, 10, 20), window), CGRectMake(280, 200, 20, 10));
  EXPECT_EQ(inner->convertRectToView(CGRectMake(0, 0, 5, 5), scrolledView), CGRectMake(20, 320, 5, 5));
}

TEST(Views, CanBeReordered) {
  auto parent = view(0, 0, 100, 100);
  Ref<UIView> v[4];
  for (int i = 0; i < 4; ++i) (v[i] = view(0, 0, 10, 10))->setTag(i + 1);
  for (int i = 0; i < 3; ++i) parent->addSubview(v[i]);
  EXPECT_EQ(tagsInOrder(*parent), "123");
  parent->addSubview(v[0]);
  EXPECT_EQ(tagsInOrder(*parent), "231");
  parent->insertSubviewAtIndex(v[3], 99);
  EXPECT_EQ(tagsInOrder(*parent), "2314");
  parent->insertSubviewAtIndex(v[1], 2);  // the index doesn't count the view itself
  EXPECT_EQ(tagsInOrder(*parent), "3124");
  parent->insertSubviewBelowSubview(v[3], v[0]);
  EXPECT_EQ(tagsInOrder(*parent), "3412");
  parent->insertSubviewAboveSubview(v[2], v[0]);
  EXPECT_EQ(tagsInOrder(*parent), "4132");
  parent->exchangeSubviewAtIndexWithSubviewAtIndex(3, 0);
  EXPECT_EQ(tagsInOrder(*parent), "2134");
  parent->sendSubviewToBack(v[3]);
  parent->bringSubviewToFront(v[1]);
  EXPECT_EQ(tagsInOrder(*parent), "4132");
  auto layers = parent->layer()->sublayers();
  for (size_t i = 0; i < 4; ++i) EXPECT_EQ((*layers)[i], as<UIView>(parent->subviews()[i])->layer());
  EXPECT_EQ(parent->viewWithTag(3), v[2]);

  Log log;
  v[0]->addSubview(parent);
  EXPECT_TRUE(log.has("can't contain itself"));
  EXPECT_FALSE(parent->superview());
}

TEST(Views, AreNotifiedWhenTheyMove) {
  auto window = make<UIWindow>(CGRectMake(0, 0, 400, 400));
  auto parent = make<RecordingView>(), child = make<RecordingView>();
  parent->addSubview(child);
  window->addSubview(parent);
  EXPECT_EQ(parent->calls, (Names{"added", "will enter", "will move", "entered", "moved"}));
  EXPECT_EQ(child->calls, (Names{"will move", "moved", "will enter", "entered"}));
  parent->calls.clear(), child->calls.clear();
  EXPECT_TRUE(child->becomeFirstResponder());
  EXPECT_EQ(window->firstResponder(), child);
  parent->removeFromSuperview();
  EXPECT_FALSE(window->firstResponder());
  EXPECT_EQ(parent->calls, (Names{"will leave", "will go", "left", "gone"}));
  EXPECT_EQ(child->calls, (Names{"will leave", "left"}));
  EXPECT_FALSE(child->becomeFirstResponder());
}

TEST(Views, ResizeWithTheirSuperviewByTheirMask) {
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

TEST(Layout, RunsOnceFromTheOutsideIn) {
  auto parent = make<RecordingView>(CGRectMake(0, 0, 100, 100)), child = make<RecordingView>(CGRectMake(0, 0, 50, 50));
  parent->addSubview(child);
  parent->onLayout = [&](RecordingView& w) {
    w.addSubview(child);
    child->setNeedsLayout();
    child->setFrame({{0, 0}, w.bounds().size});
    if (w.subviews()->count() < 3) w.addSubview(make<UIView>());
  };
  child->onLayout = [](RecordingView& w) { w.superview()->setNeedsLayout(); };  // would never end without a limit
  {
    Log log;
    parent->layoutIfNeeded();
    EXPECT_TRUE(log.has("doesn't settle"));
  }
  child->onLayout = nullptr;
  parent->layoutIfNeeded();
  parent->calls.clear(), child->calls.clear();

  parent->setFrame(CGRectMake(7, 7, 100, 100));  // moving a view without resizing it needs no layout
  parent->layoutIfNeeded();
  EXPECT_TRUE(parent->calls.empty());
  parent->setFrame(CGRectMake(7, 7, 80, 80));
  parent->setNeedsLayout();
  child->layoutIfNeeded();  // outer views are laid out first
  EXPECT_EQ(parent->calls, Names{"layout"});
  EXPECT_EQ(child->calls, Names{"layout"});
  EXPECT_EQ(child->frame(), CGRectMake(0, 0, 80, 80));
}

class Tinted : public UIView {
  OBJECT(Tinted, UIView)
  void tintColorDidChange() override { ++changes; }
  int changes = 0;
};
IMPLEMENT(Tinted)

TEST(Views, AreNotifiedOfTheTintOfANewSuperview) {
  auto view = make<Tinted>();
  auto plain = make<UIView>(), red = make<UIView>();
  red->setTintColor(UIColor::redColor());
  plain->addSubview(view);
  EXPECT_EQ(view->changes, 0);
  red->addSubview(view);
  EXPECT_EQ(view->changes, 1);
}

class ViewWithOwnHiding : public UIView {
  OBJECT(ViewWithOwnHiding, UIView)
  void hideLater(bool hidden) { isHidingRequested = hidden; }
  OPERATION("hideLater:", hideLater)
  bool isHidingRequested = false;
};
IMPLEMENT(ViewWithOwnHiding)

TEST(Exchange, OfTwoOperationsReachesPropertySetters) {
  exchangeOperations(ViewWithOwnHiding::theClass(), "setHidden:", "hideLater:");
  auto view = make<ViewWithOwnHiding>();
  view->setHidden(true);
  EXPECT_TRUE(view->isHidingRequested && !view->hidden());
}

class Hooked : public UIView {
  OBJECT(Hooked, UIView)
  std::string calls;
};
IMPLEMENT(Hooked)

TEST(Views, CanBeExtendedByExchanges) {
  using Init = void (UIView::*)();
  using InitWithFrame = void (UIView::*)(CGRect);
  static const bool isExchanged =
      exchange<Hooked, Init(&UIView::init)>([](Hooked& v, auto& original) {
        original();
        v.calls += "init ";
      }) &&
      exchange<Hooked, InitWithFrame(&UIView::init)>([](Hooked& v, auto& original, CGRect frame) {
        original(frame);
        v.calls += "initWithFrame ";
      }) &&
      exchange<Hooked, &UIView::setHidden>([](Hooked& v, auto& original, bool hidden) {
        if (hidden == v.hidden()) return;
        original(hidden);
        v.calls += "setHidden ";
      }) &&
      exchange<Hooked, &UIView::layoutSubviews>([](Hooked& v, auto& original) {
        original();
        v.calls += "layoutSubviews ";
      }) &&
      exchange<Hooked, &UIView::insertSubviewAtIndex>(
          [](Hooked&, auto& original, const Ref<UIView>& view, int64_t index) { original(view, index + 1); }) &&
      exchange<Hooked, &UIView::touchesBeganWithEvent>(
          [](Hooked& v, auto&, const Ref<NSSet>&, const Ref<UIEvent>&) { v.calls += "touchesBegan "; });
  ASSERT_TRUE(isExchanged);
  auto hooked = make<Hooked>();
  hooked->setHidden(false);
  hooked->setHidden(true);
  hooked->layoutIfNeeded();
  hooked->touchesBeganWithEvent(nullptr, nullptr);
  EXPECT_EQ(hooked->calls, "initWithFrame init setHidden layoutSubviews touchesBegan ");
  auto behind = make<UIView>(), inFront = make<UIView>();
  hooked->addSubview(behind);
  hooked->insertSubviewAtIndex(inFront, 0);
  EXPECT_EQ(hooked->subviews()->lastObject(), inFront);
}

TEST(Touches, ReachTheFrontmostViewThatAcceptsThem) {
  auto window = make<UIWindow>(CGRectMake(0, 0, 400, 400));
  auto back = view(0, 0, 200, 200, window.get()), front = view(100, 100, 200, 200, window.get());
  auto inFront = view(50, 50, 500, 50, front.get());
  window->setHidden(false);
  auto viewAt = [&](CGFloat x, CGFloat y) { return window->hitTestWithEvent({x, y}, nullptr); };
  EXPECT_EQ(viewAt(10, 10), back);
  EXPECT_EQ(viewAt(160, 160), inFront);
  EXPECT_EQ(viewAt(350, 160), window);  // this part lies outside of its superview
  EXPECT_FALSE(viewAt(400, 10));
  front->setUserInteractionEnabled(false);
  EXPECT_EQ(viewAt(160, 160), back);
  back->setAlpha(0);
  EXPECT_EQ(viewAt(160, 160), window);
}

}  // namespace
