// Measures text fields and text views, and updates the layout when the text or the font of a label, text field or text
// view changes.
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

// Returns the size of the text in a single line, because text fields never wrap it.
static CGSize textSize(const UITextField& field, bool isAttributed) {
  constexpr CGSize unlimited{FLT_MAX, FLT_MAX};
  if (isAttributed || !field.text())
    return QWStringHelper::sizeForAttributedTextConstrainedToSize(field.attributedText(), unlimited);
  return QWStringHelper::sizeForTextFontConstrainedToSizeLineBreakMode(field.text(), field.font(), unlimited,
                                                                       NSLineBreakByWordWrapping);
}

namespace {
// Makes text fields take all the available width, as text views do.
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
    if (!std::exchange(isObserving_, true))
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
  static constexpr CGFloat margins = 16;  // the sum of the margins above and below the text
  bool isObserving_ = false;
};
}  // namespace

// ---- changes

// A label with one line and a fixed size keeps that size when its text changes, so no new layout is needed.
static bool hasFixedSingleLine(UIView& view) {
  auto label = as<UILabel>(&view);
  auto box = label && label->numberOfLines() == 1 ? existingLayoutBox(view) : nullptr;
  return box && box->fixedSize() != CGSize{FLT_MAX, FLT_MAX};
}

// Returns true for a localized string. It may be displayed in the previous language, so it must be set again even if it
// is equal.
static bool isTranslated(const Object& text) { return is<QWLocalizedString>(text); }

// Extends a setter, so that it ignores unchanged values and invalidates the layout after other changes.
template <class T, auto get, auto set>
static bool invalidateOnChange(void (*updateTextKind)(UIView&) = nullptr) {
  return exchange<T, set>([updateTextKind](T& view, auto& original, auto value) {
    auto current = (view.*get)();
    if (equal(value, current) && !isTranslated(value) && !isTranslated(current)) return;
    if (updateTextKind) updateTextKind(view);
    original(value);
    if (!hasFixedSingleLine(view)) invalidateLayout(view);
  });
}
static void setPlainTextInUse(UIView& view) {
  if (auto box = existingLayoutBox(view)) box->setUsesAttributedString(false);
}
static void setAttributedTextInUse(UIView& view) { layoutBox(view).setUsesAttributedString(true); }

template <class T>
static bool invalidateOnTextChanges() {
  return invalidateOnChange<T, &T::text, &T::setText>(setPlainTextInUse) &&
         invalidateOnChange<T, &T::attributedText, &T::setAttributedText>(setAttributedTextInUse) &&
         invalidateOnChange<T, &T::font, &T::setFont>();
}

// A text view can't be scrolled in a direction in which its content fits.
static bool preventNeedlessScrolling() {
  return exchange<UITextView, &UIScrollView::setContentOffset>([](UITextView& view, auto& original, CGPoint offset) {
    auto visible = view.bounds().size, content = view.contentSize();
    original(CGPoint{visible.width >= content.width ? 0 : offset.x, visible.height >= content.height ? 0 : offset.y});
  });
}
[[maybe_unused]] static const bool hooked = invalidateOnTextChanges<UILabel>() &&
                                            invalidateOnTextChanges<UITextField>() &&
                                            invalidateOnTextChanges<UITextView>() && preventNeedlessScrolling();

#define ATTRIBUTED \
  boxProperty<&ViewLayoutBox::usesAttributedString, &ViewLayoutBox::setUsesAttributedString>("usesAttributedString")
[[maybe_unused]] static const bool extended =
    UILabel::theClass().extend({ATTRIBUTED}) &&
    UITextField::theClass().extend({newLayoutBox.implementedBy<newLayoutBoxOf<TextFieldLayoutBox>>(), ATTRIBUTED}) &&
    UITextView::theClass().extend({newLayoutBox.implementedBy<newLayoutBoxOf<TextViewLayoutBox>>(), ATTRIBUTED});
