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
  auto place = make<QVDView>(CGRectMake(0, 0, 100, 20));
  place->setViewTemplate(title);
  auto shown = [&] { return as<UILabel>(place->subView())->text()->utf8(); };
  auto one = film("One"), two = film("Two");
  place->bind(one);
  EXPECT_EQ(shown(), "One");
  place->bind(two);
  one->setTitle("Another");
  EXPECT_EQ(shown(), "Two");
  two->setTitle("Second");
  EXPECT_EQ(shown(), "Second");
  place->layoutIfNeeded();
  EXPECT_EQ(place->subView()->frame(), place->bounds());

  place->unbind();
  two->setTitle("Third");
  EXPECT_EQ(shown(), "Second");
  Log log;
  place->addObject(film("kept"));
  EXPECT_TRUE(log.has("Try to insert an object outside the setupBlock"));

  auto former = place->subView();
  place->setViewTemplate(title);
  EXPECT_FALSE(former->superview());
  EXPECT_NE(place->subView(), former);
}

}  // namespace
