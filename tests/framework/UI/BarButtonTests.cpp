#include <gtest/gtest.h>

#include "framework/Classes/Bindings/Private/QWBindingsManager.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/UI/Public/Views/UIBarButtonItem+BlockBasedInterface.h"
#include "tests/Log.h"

namespace {

TEST(BarButtons, CallTheirBlock) {
  int pressed = 0;
  auto press = [&] { ++pressed; };
  auto image = make<UIImage>();
  auto title = barButtonItemWithTitleStyleBlock("Done", UIBarButtonItemStyleBordered, press);
  auto tagged = barButtonItemWithTagStyleBlock(7, UIBarButtonItemStylePlain, press);
  auto pictured = barButtonItemWithImageStyleBlock(image, UIBarButtonItemStylePlain, press);
  auto system = barButtonItemWithSystemItemBlock(UIBarButtonSystemItemAdd, press);
  for (auto& item : {title, tagged, pictured, system}) item->press();
  EXPECT_EQ(pressed, 4);
  EXPECT_EQ(title->title()->utf8(), "Done");
  EXPECT_EQ(tagged->tag(), 7);
  EXPECT_EQ(pictured->image(), image);
  EXPECT_EQ(system->systemItem(), UIBarButtonSystemItemAdd);

  title->setValueForKey(box(QWBarButtonItemBlock([&] { pressed = 100; })), "block");
  title->press();
  EXPECT_EQ(pressed, 100);
  barButtonItemUserData.set(*title, image);
  EXPECT_EQ(title->valueForKey("userData"), image);
}

TEST(BarButtons, AreBoundUntilTheirContextIsRemoved) {
  int pressed = 0;
  auto bind = [&](const Ref<UIBarButtonItem>& item) {
    QWBindingsContext context("bar");
    bindEventWithBlock(item, [&] { ++pressed; });
  };
  auto item = make<UIBarButtonItem>("Play", UIBarButtonItemStylePlain, nullptr, Selector());
  bind(item);
  item->press();
  EXPECT_EQ(pressed, 1);
  removeAllBindingsForContext("bar");
  EXPECT_FALSE(item->target());
  item->press();
  EXPECT_EQ(pressed, 1);

  bind(item);
  item = nullptr;
  EXPECT_FALSE(QWBindingsManager::defaultManager()->bindingsForContext()->objectForKey("bar"));

  Log log;
  auto withTarget = barButtonItemWithTitleStyleBlock("Own", UIBarButtonItemStylePlain, [&] { pressed = 10; });
  bind(withTarget);
  EXPECT_EQ(log.lines.size(), 1u) << "an item that already has a target can't be bound";
  removeAllBindingsForContext("bar");
  withTarget->press();
  EXPECT_EQ(pressed, 10);
}

}  // namespace
