// A panel for developers with sliders that change the effect of a QWBlurModalViewController while it is visible.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWBlurModalViewController.h"

// The current values of the sliders, shared by all panels.
class CRBlurAttributes : public QWObject {
  OBJECT(CRBlurAttributes, QWObject)
  static Ref<CRBlurAttributes> sharedInstance();
  PROPERTY(double, radius, setRadius)
  PROPERTY(double, duration, setDuration)
  PROPERTY(double, scale, setScale)
  PROPERTY(double, red, setRed)
  PROPERTY(double, green, setGreen)
  PROPERTY(double, blue, setBlue)
  PROPERTY(double, alpha, setAlpha)
  PROPERTY(double, saturationDelta, setSaturationDelta)
  void postInit() override;
};

// Creates the panel's view. The controller finds the sliders, labels and buttons in it by their names.
Ref<UIView> blurTuningView(CGRect frame);

class QWBlurModalDebugViewController : public QWViewController {
  OBJECT(QWBlurModalDebugViewController, QWViewController)
  void init(const Ref<QWBlurModalViewController>& presenter);
  ACCESSORS(Weak<QWBlurModalViewController>, blurModalViewController, setBlurModalViewController)

  void loadView() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void setupBindings();
  void setupSlider(const String& key);

 private:
  template <class V>
  Ref<V> controlNamed(const String& name) const;
  void renewBindings();
  Weak<QWBlurModalViewController> presenter_;
};
