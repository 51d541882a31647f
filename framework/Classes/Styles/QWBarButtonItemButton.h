// The button that a styled bar button item shows instead of the bar's own button. It copies the item's title, image and
// enabled state when they change, and sends the item's action when it is tapped.
#pragma once
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Controls/UIButton.h"

class QWBarButtonItemButton : public UIButton {
  OBJECT(QWBarButtonItemButton, UIButton)
  void init(const Ref<UIBarButtonItem>& item);  // also makes the button the item's custom view
  ACCESSORS(Ref<UIBarButtonItem>, barButtonItem, setBarButtonItem)
  PROPERTY(Ref<QWWeakRef>, barButtonItemWeakRef, setBarButtonItemWeakRef)
  PROPERTY(bool, observing, setObserving)

  void update();
  void growToContent();  // makes the button large enough for its content, but never smaller
  void execute(const Object& sender);
  OPERATION("execute:", execute)

  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    update();
  }
  void dealloc() override;

 private:
  void stopObserving(const Object& item);
};
