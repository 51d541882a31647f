/*
 * Builds twelve buttons whose tags are their keys, and edits a string when one is pressed. All
 * buttons share one action, which reads the tag, asks the delegate about keys other than
 * backspace, changes the value and then informs the delegate. The order in which the buttons are
 * added decides where they appear, because the layout fills its grid in the order of the subviews.
 */
#include "framework/Classes/UI/Private/QWKeypadView.h"

#include "framework/Classes/UI/Private/FrameworkImage.h"
#include "framework/Classes/UI/Private/QWKeyPadLayout.h"

IMPLEMENT(QWKeypadView)

void QWKeypadView::init(CGRect frame) {
  UIView::init(frame);
  // Digits are appended to the value, so it starts as an empty string and not as null.
  setValue("");
  // Four lines of three keys, from top to bottom. The blank key fills the corner to the left of 0.
  for (auto key : {1, 2, 3, 4, 5, 6, 7, 8, 9, int(QWKeypadKeyBlank), 0, int(QWKeypadKeyBackspace)})
    addButtonForKey(key);
}

// For null, a button falls back on what is set for its normal state.
static const struct {
  UIControlState state;
  const char* background;
  Ref<UIColor> title, shadow;
  const char* backspace;
} keyStyles[] = {
    {UIControlStateNormal, "QWKeypadViewButtonBackground.png", UIColor::darkGrayColor(), UIColor::whiteColor(),
     "QWKeypadViewBackspaceButton.png"},
    {UIControlStateHighlighted, "QWKeypadViewButtonBackground-Highlighted.png", UIColor::whiteColor(),
     UIColor::clearColor(), "QWKeypadViewBackspaceButton-Highlighted.png"},
    {UIControlStateDisabled, "QWKeypadViewButtonBackground.png", nullptr, nullptr, nullptr},
    {UIControlStateSelected, "QWKeypadViewButtonBackground-Selected.png", UIColor::whiteColor(), UIColor::clearColor(),
     "QWKeypadViewBackspaceButton-Selected.png"},
};
// The outer 8 points at the left and top keep their size when the image is stretched over a key.
static Ref<UIImage> keyImage(const char* name) {
  auto image = frameworkImage(name);
  return image ? image->stretchableImageWithLeftCapWidthTopCapHeight(8, 8) : image;
}

void QWKeypadView::addButtonForKey(int64_t key) {
  auto button = UIButton::buttonWithType(UIButtonTypeCustom);
  button->setTag(key);
  // A disabled button sends no touch events, so keyPressed() isn't called for the blank key.
  button->setEnabled(key != QWKeypadKeyBlank);
  button->titleLabel()->setFont(UIFont::boldSystemFontOfSize(40));
  button->titleLabel()->setShadowOffset({0, 1});
  // The digits are the keys below the blank one. The other states show this title too.
  if (key < QWKeypadKeyBlank) button->setTitleForState(format("%ld", key), UIControlStateNormal);
  for (auto& style : keyStyles) {
    button->setBackgroundImageForState(keyImage(style.background), style.state);
    button->setTitleColorForState(style.title, style.state);
    button->setTitleShadowColorForState(style.shadow, style.state);
    if (key == QWKeypadKeyBackspace && style.backspace)
      button->setImageForState(frameworkImage(style.backspace), style.state);
  }
  button->addTargetActionForControlEvents(self(), "keyPressed:", UIControlEventTouchUpInside);
  addSubview(button);
}

void QWKeypadView::keyPressed(const Ref<UIButton>& button) {
  auto key = button->tag();
  auto listener = delegate();
  if (key != QWKeypadKeyBackspace) {
    if (listener && !listener->keypadViewShouldSelectKey(this, key)) return;
    setValue(format("%@%ld", value(), key));
  } else if (auto length = value() ? value()->length() : 0) {
    // "123" becomes "12". An empty value stays as it is, but the delegate is still told about the
    // key.
    setValue(value()->substringToIndex(length - 1));
  }
  // Comes last, so the delegate can already read the new value.
  if (listener) listener->keypadViewDidSelectKey(this, key);
}

void QWKeypadView::layoutSubviews() {
  UIView::layoutSubviews();
  layoutSubviewsWithColumnsLines(*this, 3, 4);
}
