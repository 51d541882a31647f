#include "framework/Classes/UI/Public/Controllers/Dialogs/QWBlurModalDebugViewController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/UIKit/Controls/UISegmentedControl.h"
#include "platform/UIKit/Controls/UISlider.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(CRBlurAttributes)
IMPLEMENT(QWBlurModalDebugViewController)

Ref<CRBlurAttributes> CRBlurAttributes::sharedInstance() { return ::sharedInstance<CRBlurAttributes>(); }
void CRBlurAttributes::postInit() {
  setDuration(0.3);
  setRadius(2);
  setSaturationDelta(1);
  setAlpha(0.5);
  setScale(0.9);
  super::postInit();
}

void QWBlurModalDebugViewController::init(const Ref<QWBlurModalViewController>& presenter) {
  super::init();
  setBlurModalViewController(presenter);
}
void QWBlurModalDebugViewController::loadView() { setView(blurTuningView(UIScreen::mainScreen()->bounds())); }

Ref<QWBlurModalViewController> QWBlurModalDebugViewController::blurModalViewController() const {
  return presenter_.get();
}
void QWBlurModalDebugViewController::setBlurModalViewController(Ref<QWBlurModalViewController> presenter) {
  change("blurModalViewController", [&] { presenter_ = presenter; });
  if (state() == QWViewControllerStateDidAppear) renewBindings();
}
void QWBlurModalDebugViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  renewBindings();
}
void QWBlurModalDebugViewController::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  clearBindingsContext(this);
}

// ---- bindings between the controls and the values

template <class V>
Ref<V> QWBlurModalDebugViewController::controlNamed(const String& name) const {
  return as<V>(viewWithName(view(), name));
}
void QWBlurModalDebugViewController::renewBindings() {
  QWBindingsContext context(this);
  setupBindings();
}
void QWBlurModalDebugViewController::setupBindings() {
  if (auto button = controlNamed<UIControl>("DimissButton"))
    bindEventWithBlock(button, UIControlEventTouchUpInside, [this] {
      if (auto blurModal = blurModalViewController()) blurModal->dismissViewControllerAnimatedCompletion(true, nullptr);
    });
  for (auto key : {"radius", "scale", "duration", "red", "green", "blue", "alpha", "saturationDelta"}) setupSlider(key);
  if (auto styles = controlNamed<UISegmentedControl>("StyleSegmentedControl")) {
    styles->removeAllSegments();
    styles->insertSegmentWithTitleAtIndexAnimated("Light", 0, false);
    styles->insertSegmentWithTitleAtIndexAnimated("Dark", 1, false);
    styles->setTintColor(UIColor::redColor());
  }

  auto values = CRBlurAttributes::sharedInstance();
  using ApplyValue = void (*)(QWBlurModalViewController&, const CRBlurAttributes&);
  ApplyValue color = [](auto& blur, auto& v) {
    blur.setBlurTintColor(UIColor::colorWithRedGreenBlueAlpha(v.red(), v.green(), v.blue(), v.alpha()));
  };
  const std::pair<const char*, ApplyValue> appliedValues[] = {
      {"radius", [](auto& blur, auto& v) { blur.setBlurRadius(v.radius()); }},
      {"scale", [](auto& blur, auto& v) { blur.setBackgroundScale(v.scale()); }},
      {"duration", [](auto& blur, auto& v) { blur.setAnimationDuration(v.duration()); }},
      {"red", color},
      {"green", color},
      {"blue", color},
      {"alpha", color},
      {"saturationDelta", [](auto& blur, auto& v) { blur.setSaturationDelta(v.saturationDelta()); }}};
  for (auto& [key, apply] : appliedValues)
    bindWithBlock(values, key, [this, apply = apply](auto&) {
      if (auto blurModal = blurModalViewController()) apply(*blurModal, *CRBlurAttributes::sharedInstance());
    });
}
void QWBlurModalDebugViewController::setupSlider(const String& key) {
  auto slider = controlNamed<UISlider>(format("%@Slider", key));
  auto value = controlNamed<UILabel>(format("%@Label", key)), title = controlNamed<UILabel>(format("%@:", key));
  auto styles = controlNamed<UISegmentedControl>("StyleSegmentedControl");
  if (styles)
    bindEventWithBlock(styles, UIControlEventValueChanged, [=] {
      auto color = styles->selectedSegmentIndex() == 0 ? UIColor::whiteColor() : UIColor::darkGrayColor();
      for (auto& label : {value, title})
        if (label) label->setTextColor(color);
    });
  auto values = CRBlurAttributes::sharedInstance();
  bindExecuteBlockImmediatlyWithBlock(values, key->utf8(), true, [=](const Object& number) {
    auto current = unboxed<float>(number);
    if (slider && slider->value() != current) slider->setValue(current);
    if (value) value->setText(format("%.2f", double(current)));
  });
  if (slider)
    bindEventWithBlock(slider, UIControlEventValueChanged,
                       [=] { values->setValueForKey(box(slider->value()), key->utf8()); });
}
