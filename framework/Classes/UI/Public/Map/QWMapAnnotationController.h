// Controls one annotation of a map, which is its `value`. The annotation's view is a pin or, with
// `QWMapAnnotationCustom`, a QWAnnotationView, whose callout can show a controller.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"
#include "platform/MapKit/MKAnnotationView.h"

class QWMapAnnotationController;

enum QWMapAnnotationStyle : int64_t { QWMapAnnotationCustom, QWMapAnnotationPin };

using QWMapAnnotationBlock = std::function<void(const Ref<QWMapAnnotationController>& controller)>;
using QWMapAnnotationViewBlock =
    std::function<void(const Ref<QWMapAnnotationController>& controller, const Ref<MKAnnotationView>& view)>;

class QWMapAnnotationController : public QWCollectionCellController {
  OBJECT(QWMapAnnotationController, QWCollectionCellController)
  static Ref<QWMapAnnotationController> annotationController() { return make<QWMapAnnotationController>(); }
  static Ref<QWMapAnnotationController> annotationControllerWithName(const String& name);
  void init() override;

  PROPERTY(QWMapAnnotationStyle, style, setStyle)
  PROPERTY(Ref<QWCallback>, deselectionCallback, setDeselectionCallback)
  virtual void didDeselect() { runCallback(deselectionCallback()); }

  String identifier() override;
  Ref<UIView> loadView() override;
  virtual Ref<UIView> loadAnnotationView() { return viewWithStyle(style()); }
  Ref<UIView> viewWithStyle(QWMapAnnotationStyle style);
  void setupView(const Ref<UIView>& view) override;

  // ---- blocks instead of callbacks. An empty block removes the callback.

  void setDeallocBlock(const QWMapAnnotationBlock& block);
  void setInitBlock(const QWMapAnnotationViewBlock& block);
  // A reused view still has its previous annotation when the block runs. The map sets the new one afterwards.
  void setSetupBlock(const QWMapAnnotationViewBlock& block);
  void setSelectionBlock(const QWMapAnnotationBlock& block);
  void setDeselectionBlock(const QWMapAnnotationBlock& block);
  void setAccessorySelectionBlock(const QWMapAnnotationBlock& block);
  void setViewDidAppearBlock(const QWMapAnnotationViewBlock& block);
  void setViewDidDisappearBlock(const QWMapAnnotationViewBlock& block);
  void setLayoutBlock(const QWMapAnnotationViewBlock& block);
};
