// A button on a navigation bar or toolbar. It shows a title, an image, a system icon or a custom view.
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
  ACCESSORS(UIBarButtonSystemItem, systemItem, setSystemItem)  // only meaningful if `isSystemItem` is true
  READONLY(bool, isSystemItem)
  PROPERTY(Ref<UIView>, customView, setCustomView)
  PROPERTY(CGFloat, width, setWidth)  // 0: as wide as its content
  PROPERTY(Ref<UIColor>, tintColor, setTintColor)

  // Moves the title relative to its normal position. If there is no adjustment for the landscape metrics, the default
  // one is used.
  void setTitlePositionAdjustmentForBarMetrics(UIOffset adjustment, UIBarMetrics metrics);
  UIOffset titlePositionAdjustmentForBarMetrics(UIBarMetrics metrics) const;

  // The target isn't retained. The action can have the item as a parameter.
  PROPERTY(Weak<NSObject>, target, setTarget)
  PROPERTY(Selector, action, setAction)
  void press();

  // The view that currently represents the item in a bar. The bar sets it whenever it creates its views.
  Ref<UIView> shownView() const { return shownView_; }
  void setShownView(const Ref<UIView>& view) { shownView_ = view; }

 private:
  Weak<UIView> shownView_;
  std::map<UIBarMetrics, UIOffset> titleAdjustments_;
  UIBarButtonSystemItem systemItem_ = UIBarButtonSystemItemDone;
  bool isSystemItem_ = false;
};
