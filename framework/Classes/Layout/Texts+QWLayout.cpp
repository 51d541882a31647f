// What a label, a text field and a text view tell their layout tree, and how the two that are edited are measured.
#include <algorithm>
#include <cmath>

#include "framework/Classes/Foundation/Public/Helpers/Text/QWStringHelper.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIScrollView+QWLayout.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"
#include "platform/UIKit/Views/UILabel.h"

// ---- measuring

// It shows one line, however long the text is.
static CGSize textSize(const UITextField& field, bool isAttributed) {
  constexpr CGSize any{FLT_MAX, FLT_MAX};
  if (isAttributed || !field.text())
    return QWStringHelper::sizeForAttributedTextConstrainedToSize(field.attributedText(), any);
  return QWStringHelper::sizeForTextFontConstrainedToSizeLineBreakMode(field.text(), field.font(), any,
                                                                       NSLineBreakByWordWrapping);
}

namespace {
// Both take all the width that there is.
class TextFieldLayoutBox : public ViewLayoutBox {
  using ViewLayoutBox::ViewLayoutBox;
  CGSize measure(CGSize constraint) override {
    auto& field = static_cast<UITextField&>(view());
    auto inner = withoutPadding(constraint);
    auto size = textSize(field, usesAttributedString());
    size = withinLimits({std::min(size.width, limitedWidth(inner.width)), size.height});
    if (inner.width < FLT_MAX) size.width = std::max(size.width, inner.width);
    return withPadding({size.width, std::max(size.height, field.font()->lineHeight())});
  }
};

class TextViewLayoutBox : public ScrollLayoutBox {
  using ScrollLayoutBox::ScrollLayoutBox;
  CGSize measure(CGSize constraint) override {
    auto& text = static_cast<UITextView&>(view());
    if (!std::exchange(isListening_, true))
      NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(&text, "invalidateLayout",
                                                                           UITextViewTextDidChangeNotification, &text);
    auto inner = withoutPadding(constraint);
    auto limit = limitedWidth(inner.width);
    auto size = text.sizeThatFits({limit < FLT_MAX ? limit : 0, 0});
    size.height = std::max(size.height, text.font()->lineHeight() + margins);
    size = withinLimits(size);
    if (inner.width < FLT_MAX) size.width = std::max(size.width, inner.width);
    return withPadding(size);
  }
  static constexpr CGFloat margins = 16;  // above and below the text together
  bool isListening_ = false;
};
}  // namespace

// ---- changes

// One line in a place of fixed size needs no other place for another text.
static bool keepsItsSize(UIView& view) {
  auto label = as<UILabel>(&view);
  auto box = label && label->numberOfLines() == 1 ? layoutBoxIfAny(view) : nullptr;
  return box && box->fixedSize() != CGSize{FLT_MAX, FLT_MAX};
}

// A translation may have to be shown in another language by now.
static bool isTranslated(const Object& text) { return is<QWLocalizedString>(text); }

// What is there already changes nothing.
template <class T, auto get, auto set>
static bool watch(void (*note)(UIView&) = nullptr) {
  return exchange<T, set>([note](T& view, auto& former, auto value) {
    auto present = (view.*get)();
    if (equal(value, present) && !isTranslated(value) && !isTranslated(present)) return;
    if (note) note(view);
    former(value);
    if (!keepsItsSize(view)) invalidateLayout(view);
  });
}
static void notePlain(UIView& view) {
  if (auto box = layoutBoxIfAny(view)) box->setUsesAttributedString(false);
}
static void noteAttributed(UIView& view) { layoutBox(view).setUsesAttributedString(true); }

template <class T>
static bool watchTexts() {
  return watch<T, &T::text, &T::setText>(notePlain) &&
         watch<T, &T::attributedText, &T::setAttributedText>(noteAttributed) && watch<T, &T::font, &T::setFont>();
}

// What fits does not scroll.
static bool keepStill() {
  return exchange<UITextView, &UIScrollView::setContentOffset>([](UITextView& view, auto& former, CGPoint offset) {
    auto room = view.bounds().size, content = view.contentSize();
    former(CGPoint{room.width >= content.width ? 0 : offset.x, room.height >= content.height ? 0 : offset.y});
  });
}
[[maybe_unused]] static const bool hooked =
    watchTexts<UILabel>() && watchTexts<UITextField>() && watchTexts<UITextView>() && keepStill();

#define ATTRIBUTED \
  boxProperty<&ViewLayoutBox::usesAttributedString, &ViewLayoutBox::setUsesAttributedString>("usesAttributedString")
[[maybe_unused]] static const bool extended =
    UILabel::theClass().extend({ATTRIBUTED}) &&
    UITextField::theClass().extend({newLayoutBox.by<newLayoutBoxOf<TextFieldLayoutBox>>(), ATTRIBUTED}) &&
    UITextView::theClass().extend({newLayoutBox.by<newLayoutBoxOf<TextViewLayoutBox>>(), ATTRIBUTED});
