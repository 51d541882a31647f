// What a navigation bar shows for one screen.
#pragma once
#include "platform/UIKit/Bars/UIBarButtonItem.h"

class UINavigationItem : public NSObject, public ShownByBar {
  OBJECT(UINavigationItem, NSObject)
  void init(const String& title);

  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, prompt, setPrompt, Copy)       // a line above the title
  PROPERTY(Ref<UIView>, titleView, setTitleView)  // in the title's place

  // A list and a single item are kept apart: the list shows, unless it is empty. Its first item is the outermost.
  // A single item that is written takes the place of a list without several buttons.
  PROPERTY(Array, leftBarButtonItems, setLeftBarButtonItems, Copy)
  ACCESSORS(Ref<UIBarButtonItem>, leftBarButtonItem, setLeftBarButtonItem)
  PROPERTY(Array, rightBarButtonItems, setRightBarButtonItems, Copy)
  ACCESSORS(Ref<UIBarButtonItem>, rightBarButtonItem, setRightBarButtonItem)
  void setLeftBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated);
  void setRightBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated);
  void setLeftBarButtonItemsAnimated(const Array& items, bool animated);
  void setRightBarButtonItemsAnimated(const Array& items, bool animated);

  // The way back: the next screen shows the button of this one, and nothing where it has left items of its own.
  PROPERTY(Ref<UIBarButtonItem>, backBarButtonItem, setBackBarButtonItem)
  PROPERTY(bool, hidesBackButton, setHidesBackButton)
  PROPERTY(bool, leftItemsSupplementBackButton, setLeftItemsSupplementBackButton)

  // For the bar: whether the next buttons are seen to come.
  bool buttonsFade = false;
  // And the title's own size, which it gets again when the buttons leave more room, and the one it has.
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
