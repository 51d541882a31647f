// The common properties of bar buttons and tabs.
#pragma once
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Views/UIView.h"

enum UIBarStyle : int64_t {
  UIBarStyleDefault,
  UIBarStyleBlack,
  // Shares the value 1 with UIBarStyleBlack, so the two can't be told apart.
  UIBarStyleBlackOpaque = UIBarStyleBlack,
  UIBarStyleBlackTranslucent
};
enum UIBarMetrics : int64_t { UIBarMetricsDefault, UIBarMetricsLandscapePhone };
enum UIBarPosition : int64_t { UIBarPositionAny, UIBarPositionBottom, UIBarPositionTop, UIBarPositionTopAttached };

// Implemented by bars. `itemChanged` is called whenever a property of one of the bar's items changes.
class UIBarItemOwner {
 public:
  virtual void itemChanged() = 0;

 protected:
  // Not public, so that nobody can delete a bar through this interface.
  ~UIBarItemOwner() = default;
};
// Links an item to its bar. The reference is weak, so items don't keep their bar alive, and
// changes without a bar go unreported.
class BarItemNotifier {
 public:
  void setOwner(const Ref<UIBarItemOwner>& owner) { owner_ = owner; }

 protected:
  void notifyBar() {
    if (auto bar = owner_.get()) bar->itemChanged();
  }

 private:
  Weak<UIBarItemOwner> owner_;
};

class UIBarItem : public NSObject, public BarItemNotifier {
  OBJECT(UIBarItem, NSObject)
  UIBarItem() { enabled_ = true; }
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(Ref<UIImage>, image, setImage)
  PROPERTY(bool, enabled, setEnabled)
  PROPERTY(int64_t, tag, setTag)

 protected:
  // Hides the `write` of NSObject for this class and its subclasses. The bar is notified after the
  // value is stored, so it reads the new one.
  template <int rules, class T, class V>
  void write(T& slot, V value, const char* key) {
    NSObject::write<rules>(slot, std::move(value), key);
    notifyBar();
  }
};
