// Every view is a node of a layout tree: it is measured and placed by the one above it, and arranges its own children.
// One without a container arranges them whenever the platform lays it out.
//
//   layoutBox(view).setPadding({10, 10, 10, 10});
//   layoutBox(view).addLayoutBox(column);
#pragma once
#include <optional>

#include "framework/Classes/Layout/QWLayoutBoxProtocol.h"

class QWStyleManager;

// What a view keeps as a node. It is made when somebody asks for it first.
class ViewLayoutBox : public QWLayoutBoxProtocol, public Attachment {
 public:
  explicit ViewLayoutBox(UIView& view) : view_(view) {}
  NSObject& object() const override { return view_; }
  UIView& view() const { return view_; }

  String name() const override;
  bool hidden() const override { return view_.hidden(); }
  CGRect frame() const override { return view_.frame(); }
  Ref<UIView> containerLayoutView() const override { return &view_; }

  // Whether a root takes the size of its children after it has arranged them. Scroll views and the views of controllers
  // don't unless they are told to, the content views of table cells never do.
  bool sizeToFitLayoutBoxes() const;
  void setSizeToFitLayoutBoxes(bool fits) { sizesToFit_ = fits; }

  // Labels, image views and buttons: they want all the width or height that they are offered.
  bool flexibleWidth() const { return flexibleWidth_.value_or(false); }
  void setFlexibleWidth(bool flexible) { flexibleWidth_ = flexible; }
  bool flexibleHeight() const { return flexibleHeight_; }
  void setFlexibleHeight(bool flexible) { flexibleHeight_ = flexible; }
  bool flexibleSize() const { return flexibleWidth() && flexibleHeight(); }
  void setFlexibleSize(bool flexible);

  // Labels, text fields and text views: the text that was set last is one with attributes.
  bool usesAttributedString() const { return usesAttributedString_; }
  void setUsesAttributedString(bool uses) { usesAttributedString_ = uses; }

  void performLayoutWithFrame(CGRect frame) override;
  void setBoxFrameTakingCareOfTransform(CGRect frame) override;
  void invalidateLayout() override;
  CGSize leastSize() const override;

 protected:
  CGSize measure(CGSize constraint) override;
  virtual CGSize measureWithoutChildren(CGSize constraint) { return constraint; }  // without children
  void moveToContainerView(const Ref<UIView>& view) override;
  void removeViews() override;

  bool hasChildren() const { return layoutBoxes() && layoutBoxes()->count(); }
  bool resizesToChildren() const { return !container() && hasChildren() && sizeToFitLayoutBoxes(); }
  bool isDirectChildOfView() const;         // its container is a view, which leaves it to take its place itself
  CGSize constraintForLayout(CGSize size);  // what a node is measured within when it is laid out in that size
  CGSize largestChildSize(CGSize constraint) const;  // in each direction
  CGSize extentOfChildren() const;                   // their far corner
  void applyFittingSize(CGSize size);                // the one that a root has found to fit
  CGFloat limitedWidth(CGFloat inner) const;

  std::optional<bool> flexibleWidth_;
  bool flexibleHeight_ = false;

 private:
  UIView& view_;
  bool usesAttributedString_ = false;
  std::optional<bool> sizesToFit_;
  // A root that fits itself is measured in the width that it was given, not in the one that it took.
  CGSize fittingSize_{-1, -1};
  CGFloat offeredWidth_ = 0;
};

ViewLayoutBox& layoutBox(UIView& view);
template <std::derived_from<UIView> T>
ViewLayoutBox& layoutBox(const Ref<T>& view) {
  return layoutBox(static_cast<UIView&>(*view));
}
ViewLayoutBox* layoutBoxIfAny(const UIView& view);  // null while nobody has asked for it

// A new view, made and arranged as a style of the sheet says: of its "@class", with its "layout". Empty, with a report,
// where that is no view.
Ref<UIView> inflateViewFromStyleWithId(const String& identifier);  // from the default sheet
Ref<UIView> inflateViewFromStyleWithIdFromStyleManager(const String& identifier, const Ref<QWStyleManager>& manager);

// The same for what a screen can't do without: a bare one, with a report, where the default sheet has none of that
// kind.
Ref<UIView> inflatePartFromStyleWithId(const String& identifier, const Class& kind);
template <std::derived_from<UIView> V = UIView>
Ref<V> inflatePartFromStyleWithId(const String& identifier) {
  return as<V>(inflatePartFromStyleWithId(identifier, V::theClass()));
}

// Something about the view has changed its size; or about all that lies in it.
void invalidateLayout(UIView& view);
void invalidateLayoutsInView(UIView& view);

// Each class of views may bring a node that measures its content.
inline constexpr Open<std::unique_ptr<ViewLayoutBox>(UIView&)> newLayoutBox{"newLayoutBox"};
template <class Box>
std::unique_ptr<ViewLayoutBox> newLayoutBoxOf(UIView& view) {
  return std::make_unique<Box>(view);
}
