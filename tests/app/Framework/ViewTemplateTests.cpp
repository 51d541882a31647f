#include <gtest/gtest.h>

#include "app/Classes/Framework/QVDView.h"
#include "app/Classes/Records/QVDMovie.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Log.h"

namespace {

Ref<QVDMovie> film(const char* title) {
  auto movie = make<QVDMovie>();
  movie->setTitle(title);
  return movie;
}

TEST(ViewTemplates, ShowOneRecordAtATime) {
  auto title = make<QVDViewTemplate>();
  title->setViewCreationBlock([] { return make<UILabel>(); });
  title->setViewSetupBlock([](auto& view, auto& record, auto& owner) {
    owner->addObject(film("kept"));
    QWBindingsContext context(owner->ownContext());
    bindExecuteBlockImmediatlyWithBlock(record, "title", true,
                                        [=](const Object& text) { as<UILabel>(view)->setText(as<NSString>(text)); });
  });
  auto container = make<QVDView>(CGRectMake(0, 0, 100, 20));
  container->setViewTemplate(title);
  auto shownText = [&] { return as<UILabel>(container->subView())->text()->utf8(); };
  auto one = film("One"), two = film("Two");
  container->bind(one);
  EXPECT_EQ(shownText(), "One");
  container->bind(two);
  one->setTitle("Another");
  EXPECT_EQ(shownText(), "Two");
  two->setTitle("Second");
  EXPECT_EQ(shownText(), "Second");
  container->layoutIfNeeded();
  EXPECT_EQ(container->subView()->frame(), container->bounds());

  container->unbind();
  two->setTitle("Third");
  EXPECT_EQ(shownText(), "Second");
  Log log;
  container->addObject(film("kept"));
  EXPECT_TRUE(log.has("Try to insert an object outside the setupBlock"));

  auto formerView = container->subView();
  container->setViewTemplate(title);
  EXPECT_FALSE(formerView->superview());
  EXPECT_NE(container->subView(), formerView);
}

}  // namespace
