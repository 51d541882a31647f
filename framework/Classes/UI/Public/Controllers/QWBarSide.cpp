#include "framework/Classes/UI/Public/Controllers/QWBarSide.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "platform/Runtime/Values/Values.h"

static constexpr CGFloat widthOfSpace = -9;

static bool isButton(const Object& object) {
  auto item = as<UIBarButtonItem>(object);
  return item && item->width() != widthOfSpace;
}
static Ref<UIBarButtonItem> newSpace() {
  auto space = make<UIBarButtonItem>(UIBarButtonSystemItemFixedSpace, nullptr, Selector());
  space->setWidth(widthOfSpace);
  return space;
}

Array buttonsOnSide(const UINavigationItem& item, QWBarSide side) {
  bool isLeft = side == QWBarSide::Left;
  std::vector<Object> buttons;
  if (auto list = isLeft ? item.leftBarButtonItems() : item.rightBarButtonItems())
    std::copy_if(list->begin(), list->end(), std::back_inserter(buttons), isButton);
  auto single = isLeft ? item.leftBarButtonItem() : item.rightBarButtonItem();
  if (buttons.empty() && single) buttons.push_back(single);
  return make<NSArray>(std::move(buttons));
}
Ref<UIBarButtonItem> buttonOnSide(const UINavigationItem& item, QWBarSide side) {
  return as<UIBarButtonItem>(buttonsOnSide(item, side)->firstObject());
}

void setButtonsOnSide(UINavigationItem& item, QWBarSide side, const Array& buttons, bool animated) {
  bool isLeft = side == QWBarSide::Left;
  bool isBefore7 = QWOSVersion()->doubleValue() < 7;
  auto single = isBefore7 && buttons->count() < 2 ? as<UIBarButtonItem>(buttons->firstObject()) : nullptr;
  auto list = single      ? make<NSArray>()
              : isBefore7 ? buttons
                          : arrayOf(newSpace())->arrayByAddingObjectsFromArray(buttons);
  if (isLeft) {
    if (item.leftBarButtonItem() != single) item.setLeftBarButtonItemAnimated(single, animated);
    item.setLeftBarButtonItemsAnimated(list, animated);
  } else {
    if (item.rightBarButtonItem() != single) item.setRightBarButtonItemAnimated(single, animated);
    item.setRightBarButtonItemsAnimated(list, animated);
  }
}
