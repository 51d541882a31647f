// A template creates the view for records of one kind and fills it. A QVDView shows one record with a template, in a
// slot of a grid.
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
  ACCESSORS(Ref<QVDViewTemplate>, viewTemplate, setViewTemplate)  // setting it creates a new inner view
  PROPERTY(Ref<UIView>, subView, setSubView)
  PROPERTY(Ref<NSMutableArray>, internal, setInternal)  // objects retained while a record is bound

  void bind(const Object& record);  // replaces the previous record
  void unbind();
  void createInternalView();
  void addObject(const Object& object);  // for setup blocks: retains the object until unbind

  Object ownContext() const;            // context for the bindings of a setup block
  void beginDownloadBindingsContext();  // for bindings to a download; endBindingsContext() ends it
  void clearDownloadBindingsContext();
  void layoutSubviews() override;

 private:
  String contextOfDownloadBindings() const;
  Ref<QVDViewTemplate> template_;
};
