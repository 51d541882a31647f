// How a screen shows a record in a place of a grid, and the place that shows it.
//
//   auto film = make<QVDViewTemplate>();
//   film->setViewCreationBlock([] { return make<QVDFilmView>(); });
//   film->setViewSetupBlock([](auto& view, auto& movie, auto& owner) {
//     QWBindingsContext context(owner->ownContext());
//     bindWithBlock(movie, "title", ...);
//   });
#pragma once
#include "platform/UIKit/Views/UIView.h"

class NSMutableArray;
class QVDView;

class QVDViewTemplate : public NSObject {
  OBJECT(QVDViewTemplate, NSObject)
  using Creation = std::function<Ref<UIView>()>;
  using Setup = std::function<void(const Ref<UIView>& view, const Object& record, const Ref<QVDView>& owner)>;
  PROPERTY(Creation, viewCreationBlock, setViewCreationBlock)
  PROPERTY(Setup, viewSetupBlock, setViewSetupBlock)  // fills the view, and binds it in the owner's context
};

class QVDView : public UIView {
  OBJECT(QVDView, UIView)
  void dealloc() override;
  ACCESSORS(Ref<QVDViewTemplate>, viewTemplate, setViewTemplate)  // each one set makes a new inner view
  PROPERTY(Ref<UIView>, subView, setSubView)
  PROPERTY(Ref<NSMutableArray>, internal, setInternal)  // what is kept while a record is bound

  void bind(const Object& record);  // in place of the former one
  void unbind();
  void createInternalView();
  void addObject(const Object& object);  // kept until the record goes; for the setup block

  Object ownContext() const;            // of the bindings that a setup block makes
  void beginDownloadBindingsContext();  // those to the progress of a download; endBindingsContext() closes it
  void clearDownloadBindingsContext();
  void layoutSubviews() override;

 private:
  String downloadContext() const;
  Ref<QVDViewTemplate> template_;
};
