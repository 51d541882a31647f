#include "framework/Classes/UI/Private/QWKeypadView.h"

#include "framework/Classes/UI/Private/OwnPicture.h"
#include "framework/Classes/UI/Private/QWKeyPadLayout.h"

IMPLEMENT(QWKeypadView)

void QWKeypadView::init(CGRect frame) {
  UIView::init(frame);
  setValue("");
  for (auto key : {1, 2, 3, 4, 5, 6, 7, 8, 9, int(QWKeypadKeyBlank), 0, int(QWKeypadKeyBackspace)})
    addButtonForKey(key);
}

static const struct {
  UIControlState state;
  const char* background;
  Ref<UIColor> title, shadow;
  const char* backspace;
} looks[] = {
    {UIControlStateNormal, "QWKeypadViewButtonBackground.png", UIColor::darkGrayColor(), UIColor::whiteColor(),
     "QWKeypadViewBackspaceButton.png"},
    {UIControlStateHighlighted, "QWKeypadViewButtonBackground-Highlighted.png", UIColor::whiteColor(),
     UIColor::clearColor(), "QWKeypadViewBackspaceButton-Highlighted.png"},
    {UIControlStateDisabled, "QWKeypadViewButtonBackground.png", nullptr, nullptr, nullptr},
    {UIControlStateSelected, "QWKeypadViewButtonBackground-Selected.png", UIColor::whiteColor(), UIColor::clearColor(),
     "QWKeypadViewBackspaceButton-Selected.png"},
};
static Ref<UIImage> keyNamed(const char* name) {
  auto image = frameworkImage(name);
  return image ? image->stretchableImageWithLeftCapWidthTopCapHeight(8, 8) : image;
}

void QWKeypadView::addButtonForKey(int64_t key) {
  auto button = UIButton::buttonWithType(UIButtonTypeCustom);
  button->setTag(key);
  button->setEnabled(key != QWKeypadKeyBlank);
  button->titleLabel()->setFont(UIFont::boldSystemFontOfSize(40));
  button->titleLabel()->setShadowOffset({0, 1});
  if (key < QWKeypadKeyBlank) button->setTitleForState(format("%ld", key), UIControlStateNormal);
  for (auto& look : looks) {
    button->setBackgroundImageForState(keyNamed(look.background), look.state);
    button->setTitleColorForState(look.title, look.state);
    button->setTitleShadowColorForState(look.shadow, look.state);
    if (key == QWKeypadKeyBackspace && look.backspace)
      button->setImageForState(frameworkImage(look.backspace), look.state);
  }
  button->addTargetActionForControlEvents(self(), "keyPressed:", UIControlEventTouchUpInside);
  addSubview(button);
}

void QWKeypadView::keyPressed(const Ref<UIButton>& button) {
  auto key = button->tag();
  auto asked = delegate();
  if (key != QWKeypadKeyBackspace) {
    if (asked && !asked->keypadViewShouldSelectKey(this, key)) return;
    setValue(format("%@%ld", value(), key));
  } else if (auto length = value() ? value()->length() : 0) {
    setValue(value()->substringToIndex(length - 1));
  }
  if (asked) asked->keypadViewDidSelectKey(this, key);
}

void QWKeypadView::layoutSubviews() {
  UIView::layoutSubviews();
  layoutSubviewsWithColumnsLines(*this, 3, 4);
}
