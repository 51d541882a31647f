#include "app/Classes/Framework/ZUVOdeearance.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIScreen.h"

IMPLEMENT(ZUVOdeearance)

Ref<UIColor> ZUVOdeearance::titleColor() {
  static auto& colour = *new auto(UIColor::colorWithRedGreenBlueAlpha(1, 0.8, 0.4, 1));
  return colour;
}
Ref<CAGradientLayer> ZUVOdeearance::gradientLayer() {
  auto screen = UIScreen::mainScreen()->bounds().size;
  auto layer = make<CAGradientLayer>();
  layer->setFrame({{-screen.width / 2, 0}, {2 * screen.width, screen.height}});
  layer->setColors(arrayOf(UIColor::colorWithWhiteAlpha(1, 0.12)->CGColor(), UIColor::clearColor()->CGColor()));
  layer->setLocations(arrayOf(0, 0.5));
  return layer;
}
