#include "framework/Classes/UI/Public/Map/QWMapAnnotationController.h"

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/UI/Public/Map/QWAnnotationView.h"
#include "framework/Classes/UI/Public/Map/QWMapEmptyAnnotation.h"

IMPLEMENT(QWMapEmptyAnnotation)
IMPLEMENT(QWMapAnnotationController)

[[maybe_unused]] static const bool described = describe<QWMapAnnotationController>(
    {{"style", LABELS(QWMapAnnotationStyle, QWMapAnnotationCustom, QWMapAnnotationPin)}});

Ref<QWMapAnnotationController> QWMapAnnotationController::annotationControllerWithName(const String& name) {
  auto controller = annotationController();
  controller->setName(name);
  return controller;
}
void QWMapAnnotationController::init() {
  super::init();
  setStyle(QWMapAnnotationPin);
}

// ---- the view

String QWMapAnnotationController::identifier() { return format("%@-<%ld>", super::identifier(), int64_t(style())); }
Ref<UIView> QWMapAnnotationController::loadView() {
  auto view = loadAnnotationView();
  if (!view) return {};
  initView(view);
  applyStyle();
  return view;
}
Ref<UIView> QWMapAnnotationController::viewWithStyle(QWMapAnnotationStyle style) {
  Ref<MKAnnotationView> view;
  if (style == QWMapAnnotationCustom) view = make<QWAnnotationView>(value(), identifier());
  if (style == QWMapAnnotationPin) view = make<MKPinAnnotationView>(value(), identifier());
  if (view) view->setCanShowCallout(true);
  setView(view);
  return view;
}
void QWMapAnnotationController::setupView(const Ref<UIView>& view) {
  if (auto custom = as<QWAnnotationView>(view)) custom->setAnnotationController(this);
  super::setupView(view);
}

// ---- blocks

static Ref<QWCallback> callback(const QWMapAnnotationBlock& block) {
  if (!block) return {};
  return QWCallback::callbackWithBlock([block](auto& controller) {
    block(as<QWMapAnnotationController>(controller));
    return Object();
  });
}
static Ref<QWCallback> callback(const QWMapAnnotationViewBlock& block) {
  if (!block) return {};
  return QWCallback::callbackWithBlock([block](auto& object) {
    auto controller = as<QWMapAnnotationController>(object);
    block(controller, as<MKAnnotationView>(controller->view()));
    return Object();
  });
}
void QWMapAnnotationController::setDeallocBlock(const QWMapAnnotationBlock& block) {
  setDeallocCallback(callback(block));
}
void QWMapAnnotationController::setInitBlock(const QWMapAnnotationViewBlock& block) {
  setViewInitCallback(callback(block));
}
void QWMapAnnotationController::setSetupBlock(const QWMapAnnotationViewBlock& block) {
  setSetupCallback(callback(block));
}
void QWMapAnnotationController::setSelectionBlock(const QWMapAnnotationBlock& block) {
  setSelectionCallback(callback(block));
}
void QWMapAnnotationController::setDeselectionBlock(const QWMapAnnotationBlock& block) {
  setDeselectionCallback(callback(block));
}
void QWMapAnnotationController::setAccessorySelectionBlock(const QWMapAnnotationBlock& block) {
  setAccessorySelectionCallback(callback(block));
}
void QWMapAnnotationController::setViewDidAppearBlock(const QWMapAnnotationViewBlock& block) {
  setViewDidAppearCallback(callback(block));
}
void QWMapAnnotationController::setViewDidDisappearBlock(const QWMapAnnotationViewBlock& block) {
  setViewDidDisappearCallback(callback(block));
}
void QWMapAnnotationController::setLayoutBlock(const QWMapAnnotationViewBlock& block) {
  setLayoutCallback(callback(block));
}
