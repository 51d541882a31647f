/*
 * Sets colours, fonts and images for single control states and checks what labels, buttons and
 * sliders show as their state changes. Some values are set through typed setters and others
 * through string keys, and both ways have to reach the same look.
 */
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/UI/Public/Views/UIButton+FlatDesign.h"
#include "framework/Classes/UI/Public/Views/UILabel+Highlight.h"
#include "framework/Classes/UI/Public/Views/UISlider+Style.h"
#include "platform/Graphics/UIGraphics.h"
#include "tests/Finger.h"

namespace {

const auto red = UIColor::redColor(), green = UIColor::greenColor(), blue = UIColor::blueColor();

TEST(StateStyles, OfALabelApplyWhileItIsHighlighted) {
  auto label = make<UILabel>();
  label->setBackgroundColor(green);
  highlightedBackgroundColor.set(*label, red);
  label->setHighlighted(true);
  // The second call must not store the red as the normal colour, or the green couldn't come back
  // below.
  label->setHighlighted(true);
  EXPECT_TRUE(equal(label->backgroundColor(), red) && !label->shadowColor());
  label->setHighlighted(false);
  EXPECT_TRUE(equal(label->backgroundColor(), green));

  // Until this is set, highlighting leaves the shadow alone. Afterwards the label has to return to
  // having none.
  highlightedShadowColor.set(*label, blue);
  label->setHighlighted(true);
  EXPECT_TRUE(equal(label->shadowColor(), blue));
  label->setHighlighted(false);
  EXPECT_FALSE(label->shadowColor());
}

TEST(StateStyles, OfAButtonFollowItsState) {
  auto button = make<UIButton>();
  auto expect = [&](const Ref<UIColor>& color) { EXPECT_TRUE(equal(button->backgroundColor(), color)); };
  button->setSelected(true);
  expect(nullptr);
  // A colour set for the current state shows at once, without a change of state.
  button->setValueForKey(red, "selectedBackgroundColor");
  expect(red);
  button->setSelected(false);
  expect(nullptr);
  setBackgroundColorForState(*button, green, UIControlStateNormal);
  setBackgroundColorForState(*button, blue, UIControlStateDisabled);
  expect(green);
  button->setEnabled(false);
  button->setSelected(true);
  // The button is disabled and selected, and the disabled blue wins over the selected red.
  expect(blue);
  button->setHighlighted(true);
  // With highlighted added, neither blue nor red applies, and the normal green is used.
  expect(green);

  auto plain = button->titleLabel()->font(), large = UIFont::boldSystemFontOfSize(30);
  setFontForState(*button, large, UIControlStateHighlighted | UIControlStateSelected);
  // A font for a combination of states belongs to that combination and isn't found under one of
  // its parts.
  EXPECT_FALSE(fontForState(*button, UIControlStateHighlighted));
  setFontForState(*button, large, UIControlStateHighlighted);
  EXPECT_TRUE(equal(button->titleLabel()->font(), large));
  button->setHighlighted(false);
  EXPECT_TRUE(equal(button->titleLabel()->font(), plain));
}

TEST(StateStyles, OfASliderSetItsImages) {
  auto slider = make<UISlider>();
  UIGraphicsBeginImageContextWithOptions({4, 4}, true, 1);
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  slider->setValueForKey(image, "disabledMaximumTrackImage");
  EXPECT_EQ(slider->maximumTrackImageForState(UIControlStateDisabled), image);
  // The image for the disabled state must not become the default one.
  EXPECT_FALSE(defaultMaximumTrackImage(*slider));
}

}  // namespace
