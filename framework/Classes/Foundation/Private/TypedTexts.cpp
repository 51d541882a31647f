#include "framework/Classes/Foundation/Private/TypedTexts.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"

TypedTexts::TypedTexts(const Ref<UIView>& screen) : screen_(screen), fields_(fieldsNow()) {}

void TypedTexts::collect(const Ref<UIView>& view, std::vector<Field>& fields) {
  auto lines = as<UITextView>(view);
  if (is<UITextField>(view) || (lines && lines->editable()))
    return fields.push_back({view, viewName(*view), as<NSString>(view->valueForKey("text")), view->isFirstResponder()});
  for (auto& part : view->subviews()->copied()) collect(as<UIView>(part), fields);
}

// As they lie on the screen: lists have their rows in any order.
std::vector<TypedTexts::Field> TypedTexts::fieldsNow() const {
  std::vector<Field> fields;
  collect(screen_, fields);
  auto place = [&](const Field& field) {
    auto corner = field.control->convertPointToView({}, screen_);
    return std::pair(corner.y, corner.x);
  };
  std::stable_sort(fields.begin(), fields.end(), [&](auto& a, auto& b) { return place(a) < place(b); });
  return fields;
}

// A field without a name is found by its place among all.
void TypedTexts::giveBack() const {
  auto now = fieldsNow();
  for (size_t i = 0; i < fields_.size(); ++i) {
    auto& former = fields_[i];
    for (size_t j = 0; j < now.size(); ++j) {
      bool isSame = former.name ? equal(former.name, now[j].name) : i == j && fields_.size() == now.size();
      if (!isSame) continue;
      auto control = now[j].control;
      if (control != former.control && former.text && former.text->length())
        control->setValueForKey(former.text, "text");
      if (former.isTypedIn) control->becomeFirstResponder();
      break;
    }
  }
}
