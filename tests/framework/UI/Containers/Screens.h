// Screens to put into containers. Each has a background colour, and records in a common log when it appears and
// disappears.
#pragma once
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Controllers/QWBarSide.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

class ContainerTest : public testing::Test {
 protected:
  ~ContainerTest() override {
    screen.window->setRootViewController(nullptr);
    screen.window->setHidden(true);
    QWStyleManager::defaultManager()->setTree(nullptr);
  }
  Ref<QWViewController> child(const char* title, const Ref<UIColor>& color = UIColor::whiteColor()) {
    auto controller = make<QWViewController>();
    controller->setTitle(title);
    std::string name = title ? title : "?";
    controller->setViewDidLoadBlock([color](auto& c) { c->view()->setBackgroundColor(color); });
    controller->setViewWillAppearBlock([=, this](auto&, bool) { events += "+" + name + " "; });
    controller->setViewDidAppearBlock([=, this](auto&, bool) { events += name + "! "; });
    controller->setViewWillDisappearBlock([=, this](auto&, bool) { events += "-" + name + " "; });
    controller->setViewDidDisappearBlock([=, this](auto&, bool) { events += name + ". "; });
    return controller;
  }
  void show(const Ref<UIViewController>& container) {
    navigation = make<UINavigationController>(container);
    screen.window->setRootViewController(navigation);
    settle();
  }
  void settle() {
    for (int i = 0; i < 3; ++i) screen.clock.step(0.5);
  }
  // Starts to swipe the top screen back, and then cancels the swipe.
  void cancelSwipe() {
    screen.finger.down({5, 300});
    screen.finger.glide({100, 300}, 0.3);
    screen.finger.glide({60, 300}, 0.3);
    screen.finger.up(0.2);
    settle();
  }
  std::string takeEvents() { return std::exchange(events, {}); }

  TreeFolder folder;
  Screen screen;
  Ref<UINavigationController> navigation;
  std::string events;
};

// Returns what a navigation bar shows for a controller: "Title: Share Save".
inline std::string barOf(UIViewController& controller) {
  auto item = controller.navigationItem();
  auto label = as<UILabel>(item->titleView());
  auto title = label ? label->text() : item->title();
  auto text = (title ? title->utf8() : "-") + ":";
  for (auto& button : buttonsOnSide(*item, QWBarSide::Right))
    text += " " + as<UIBarButtonItem>(button)->title()->utf8();
  return text;
}
