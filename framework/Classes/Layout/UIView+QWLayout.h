// Makes every view a node of a layout tree. Its container measures and positions it, and it arranges its own children.
// The view at the root arranges its children in `layoutSubviews`.
//
//   layoutBox(view).setPadding({10, 10, 10, 10});
//   layoutBox(view).addLayoutBox(column);
#pragma once
#include <optional>

#include "framework/Classes/Layout/QWLayoutBoxProtocol.h"

class QWStyleManager;

// The layout node of a view. It is created on the first call of `layoutBox(view)`.
class ViewLayoutBox : public QWLayoutBoxProtocol, public Attachment {
 public:
  explicit ViewLayoutBox(UIView& view) : view_(view) {}
  NSObject& object() const override { return view_; }
  UIView& view() const { return view_; }

  String name() const override;
  bool hidden() const override { return view_.hidden(); }
  CGRect frame() const override { return view_.frame(); }
  Ref<UIView> containerLayoutView() const override { return &view_; }

  // If true, the view at the root is resized to fit its children after each layout. The default is false for scroll
  // views and for the views of view controllers. The content view of a table cell is never resized.
  bool sizeToFitLayoutBoxes() const;
  void setSizeToFitLayoutBoxes(bool fits) { sizesToFit_ = fits; }

  // For labels, image views and buttons: whether the view takes all the available width or height.
  bool flexibleWidth() const { return flexibleWidth_.value_or(false); }
  void setFlexibleWidth(bool flexible) { flexibleWidth_ = flexible; }
  bool flexibleHeight() const { return flexibleHeight_; }
  void setFlexibleHeight(bool flexible) { flexibleHeight_ = flexible; }
  bool flexibleSize() const { return flexibleWidth() && flexibleHeight(); }
  void setFlexibleSize(bool flexible);

  // For labels, text fields and text views: whether the last text that was set is an attributed one.
  bool usesAttributedString() const { return usesAttributedString_; }
  void setUsesAttributedString(bool uses) { usesAttributedString_ = uses; }

  void performLayoutWithFrame(CGRect frame) override;
  void setBoxFrameTakingCareOfTransform(CGRect frame) override;
  void invalidateLayout() override;
  CGSize smallestSize() const override;

 protected:
  CGSize measure(CGSize constraint) override;
  virtual CGSize measureWithoutChildren(CGSize constraint) {
    return constraint;
  }  // returns the size of a view without children
  void moveToContainerView(const Ref<UIView>& view) override;
  void removeViews() override;

  bool hasChildren() const { return layoutBoxes() && layoutBoxes()->count(); }
  bool resizesToChildren() const { return !container() && hasChildren() && sizeToFitLayoutBoxes(); }
  bool isDirectChildOfView() const;  // true if the container is a view, not a box; this view then sets its own frame
  // Returns the constraint for measuring this node when it is laid out in `size`.
  CGSize constraintForLayout(CGSize size);
  CGSize largestChildSize(CGSize constraint) const;  // the largest width and the largest height of all children
  CGSize extentOfChildren() const;                   // the right and bottom edges of the children that extend farthest
  void applyFittingSize(CGSize size);                // resizes a root to the size that fits its children
  CGFloat limitedWidth(CGFloat inner) const;

  std::optional<bool> flexibleWidth_;
  bool flexibleHeight_ = false;

 private:
  UIView& view_;
  bool usesAttributedString_ = false;
  std::optional<bool> sizesToFit_;
  // A root that is resized to fit its children is always measured with the width that other code has set, not with the
  // width from its last resizing.
  CGSize fittingSize_{-1, -1};
  CGFloat offeredWidth_ = 0;
};

ViewLayoutBox& layoutBox(UIView& view);
template <std::derived_from<UIView> T>
ViewLayoutBox& layoutBox(const Ref<T>& view) {
  return layoutBox(static_cast<UIView&>(*view));
}
ViewLayoutBox* existingLayoutBox(const UIView& view);  // null if `layoutBox(view)` was never called

// Creates a view from a style with a "@class" and a "layout". If the class isn't a view, reports an assertion failure
// and returns null.
Ref<UIView> inflateViewFromStyleWithId(const String& identifier);  // uses the default style sheet
Ref<UIView> inflateViewFromStyleWithIdFromStyleManager(const String& identifier, const Ref<QWStyleManager>& manager);

// Creates a view that a screen can't work without. If the default style sheet has no suitable style, logs this and
// returns a plain view of the class `kind`.
Ref<UIView> inflatePartFromStyleWithId(const String& identifier, const Class& kind);
template <std::derived_from<UIView> V = UIView>
Ref<V> inflatePartFromStyleWithId(const String& identifier) {
  return as<V>(inflatePartFromStyleWithId(identifier, V::theClass()));
}

// Call these functions after a change that affects the size of the view. `invalidateLayoutsInView` also includes all
// views inside it.
void invalidateLayout(UIView& view);
void invalidateLayoutsInView(UIView& view);

// Creates the layout node of a view. Classes override this operation to measure their content.
inline constexpr Open<std::unique_ptr<ViewLayoutBox>(UIView&)> newLayoutBox{"newLayoutBox"};
template <class Box>
std::unique_ptr<ViewLayoutBox> newLayoutBoxOf(UIView& view) {
  return std::make_unique<Box>(view);
}
