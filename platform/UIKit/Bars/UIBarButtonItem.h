// A button on a navigation bar or toolbar: a title, an image, one of the system's signs, or a view of its own.
#pragma once
#include <map>

#include "platform/UIKit/Bars/UIBarItem.h"

enum UIBarButtonItemStyle : int64_t {
  UIBarButtonItemStylePlain,
  UIBarButtonItemStyleBordered,
  UIBarButtonItemStyleDone
};
enum UIBarButtonSystemItem : int64_t {
  UIBarButtonSystemItemDone,
  UIBarButtonSystemItemCancel,
  UIBarButtonSystemItemEdit,
  UIBarButtonSystemItemSave,
  UIBarButtonSystemItemAdd,
  UIBarButtonSystemItemFlexibleSpace,
  UIBarButtonSystemItemFixedSpace,
  UIBarButtonSystemItemCompose,
  UIBarButtonSystemItemReply,
  UIBarButtonSystemItemAction,
  UIBarButtonSystemItemOrganize,
  UIBarButtonSystemItemBookmarks,
  UIBarButtonSystemItemSearch,
  UIBarButtonSystemItemRefresh,
  UIBarButtonSystemItemStop,
  UIBarButtonSystemItemCamera,
  UIBarButtonSystemItemTrash,
  UIBarButtonSystemItemPlay,
  UIBarButtonSystemItemPause,
  UIBarButtonSystemItemRewind,
  UIBarButtonSystemItemFastForward,
  UIBarButtonSystemItemUndo,
  UIBarButtonSystemItemRedo,
  UIBarButtonSystemItemPageCurl
};

struct UIOffset {
  CGFloat horizontal = 0, vertical = 0;
};

class UIBarButtonItem : public UIBarItem {
  OBJECT(UIBarButtonItem, UIBarItem)
  void init(const String& title, UIBarButtonItemStyle style, const Object& target, Selector action);
  void init(const Ref<UIImage>& image, UIBarButtonItemStyle style, const Object& target, Selector action);
  void init(UIBarButtonSystemItem item, const Object& target, Selector action);
  void init(const Ref<UIView>& customView);

  PROPERTY(UIBarButtonItemStyle, style, setStyle)
  ACCESSORS(UIBarButtonSystemItem, systemItem, setSystemItem)  // for an item that was made with one, or is given one
  READONLY(bool, isSystemItem)
  PROPERTY(Ref<UIView>, customView, setCustomView)
  PROPERTY(CGFloat, width, setWidth)  // 0: as wide as its content
  PROPERTY(Ref<UIColor>, tintColor, setTintColor)

  // Moves the title away from its place in the bar. A phone on its side has an adjustment of its own, or the default
  // one.
  void setTitlePositionAdjustmentForBarMetrics(UIOffset adjustment, UIBarMetrics metrics);
  UIOffset titlePositionAdjustmentForBarMetrics(UIBarMetrics metrics) const;

  // The target is not owned. The action may take the item.
  PROPERTY(Weak<NSObject>, target, setTarget)
  PROPERTY(Selector, action, setAction)
  void press();

  // What stands for it in a bar, kept by the bars themselves: another one whenever they change.
  Ref<UIView> shownView() const { return shownView_; }
  void setShownView(const Ref<UIView>& view) { shownView_ = view; }

 private:
  Weak<UIView> shownView_;
  std::map<UIBarMetrics, UIOffset> titleAdjustments_;
  UIBarButtonSystemItem systemItem_ = UIBarButtonSystemItemDone;
  bool isSystemItem_ = false;
};
