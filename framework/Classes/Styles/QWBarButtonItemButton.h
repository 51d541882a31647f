// The button that a styled bar button item shows in place of the bar's own. It follows the item's title, image and
// state, and sends its action.
#pragma once
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Controls/UIButton.h"

class QWBarButtonItemButton : public UIButton {
  OBJECT(QWBarButtonItemButton, UIButton)
  void init(const Ref<UIBarButtonItem>& item);  // becomes the item's custom view
  ACCESSORS(Ref<UIBarButtonItem>, barButtonItem, setBarButtonItem)
  PROPERTY(Ref<QWWeakRef>, barButtonItemWeakRef, setBarButtonItemWeakRef)
  PROPERTY(bool, observing, setObserving)

  void update();
  void growToContent();  // it never shrinks
  void execute(const Object& sender);
  OPERATION("execute:", execute)

  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    update();
  }
  void dealloc() override;

 private:
  void stopObserving(const Object& item);
};
