// The title and the buttons that a navigation bar shows for one screen.
#pragma once
#include "platform/UIKit/Bars/UIBarButtonItem.h"

class UINavigationItem : public NSObject, public BarItemNotifier {
  OBJECT(UINavigationItem, NSObject)
  void init(const String& title);

  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, prompt, setPrompt, Copy)       // a line of text above the title
  PROPERTY(Ref<UIView>, titleView, setTitleView)  // replaces the title

  // Each side has a list of items and a single item. The bar shows the single item only if the list is empty. The first
  // item of a list is the one closest to the edge. Setting the single item removes the list, unless that has several
  // buttons.
  PROPERTY(Array, leftBarButtonItems, setLeftBarButtonItems, Copy)
  ACCESSORS(Ref<UIBarButtonItem>, leftBarButtonItem, setLeftBarButtonItem)
  PROPERTY(Array, rightBarButtonItems, setRightBarButtonItems, Copy)
  ACCESSORS(Ref<UIBarButtonItem>, rightBarButtonItem, setRightBarButtonItem)
  void setLeftBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated);
  void setRightBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated);
  void setLeftBarButtonItemsAnimated(const Array& items, bool animated);
  void setRightBarButtonItemsAnimated(const Array& items, bool animated);

  // The next screen uses `backBarButtonItem` for its back button. It has no back button if it has left buttons of its
  // own, unless its `leftItemsSupplementBackButton` is true.
  PROPERTY(Ref<UIBarButtonItem>, backBarButtonItem, setBackBarButtonItem)
  PROPERTY(bool, hidesBackButton, setHidesBackButton)
  PROPERTY(bool, leftItemsSupplementBackButton, setLeftItemsSupplementBackButton)

  // If true, the bar fades the next change of the buttons.
  bool fadesButtonChange = false;
  // The original size of the title view, and the size that the bar has given it. The bar restores the original size
  // when the buttons leave enough space.
  struct TitleSize {
    Weak<UIView> title;
    CGSize original, shown;
  } titleSize;

 protected:
  template <int rules, class T, class V>
  void write(T& slot, V value, const char* key) {
    NSObject::write<rules>(slot, std::move(value), key);
    notifyBar();
  }

 private:
  Ref<UIBarButtonItem> leftBarButtonItem_, rightBarButtonItem_;
};
