/*
 * Reads its measurements from the current device profile at each call and stores none of them. The
 * root layer is the one thing it keeps, and each call of `stage` fits that layer to the present
 * orientation.
 */
#include "platform/UIKit/Device/UIScreen.h"

#include "platform/CoreAnimation/CADisplayLink.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Foundation/DeviceProfile.h"

IMPLEMENT(UIScreen)

Ref<UIScreen> UIScreen::mainScreen() {
  static auto& screen = *new Ref<UIScreen>(make<UIScreen>());
  return screen;
}
CGRect UIScreen::bounds() const {
  auto& device = DeviceProfile::current();
  // Orientations 0 to 2 keep the profile's width and height, while 3 and 4 swap them.
  bool upright = device.orientation <= 2;
  return upright ? CGRectMake(0, 0, device.width, device.height) : CGRectMake(0, 0, device.height, device.width);
}
CGRect UIScreen::nativeBounds() const {
  auto& device = DeviceProfile::current();
  return CGRectMake(0, 0, device.nativeWidth, device.nativeHeight);
}
CGFloat UIScreen::scale() const { return DeviceProfile::current().scale; }
Ref<CADisplayLink> UIScreen::displayLinkWithTargetSelector(const Object& target, Selector selector) {
  return CADisplayLink::displayLinkWithTargetSelector(target, selector);
}

const Ref<CALayer>& UIScreen::stage() {
  if (!stage_) stage_ = make<CALayer>();
  // Without this transaction, Core Animation could animate the change of the frame.
  CATransaction::begin();
  CATransaction::setDisableActions(true);
  stage_->setFrame(bounds());
  CATransaction::commit();
  return stage_;
}
