/*
 * Shows the texts of an alert in a scrolling area above its buttons, and answers Return and
 * Escape. `setTexts` and `setButtons` supply the content and ask for a new layout. `sizeThatFits`
 * and `layoutSubviews` share the same height calculations, so the size that the panel asks for
 * matches the positions that it assigns. Two references, to the bold and the cancel button, decide
 * the fonts, the order of the buttons and what the keys do.
 */
#include "platform/UIKit/Dialogs/AlertPanel.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/Dialogs/DialogStyle.h"

IMPLEMENT(AlertPanel)

static constexpr CGFloat width = 270, margin = 16, edge = 20, gap = 4, spacing = 20;
using Style = DialogStyle;

void AlertPanel::init(CGRect frame) {
  UIView::init(frame);
  setBackgroundColor(Style::separatorColor());  // visible as thin lines between the texts and the buttons
  layer()->setCornerRadius(Style::radius);
  // Clipping cuts the square corners of the text area and the buttons along the rounded outline.
  setClipsToBounds(true);
  addSubview(textArea_ = make<UIScrollView>());
  textArea_->setBackgroundColor(Style::backgroundColor());
  auto add = [&](const Ref<UIFont>& font, const Ref<UIColor>& color) {
    auto label = make<UILabel>();
    label->setFont(font);
    label->setTextColor(color);
    label->setNumberOfLines(0);
    label->setTextAlignment(NSTextAlignmentCenter);
    textArea_->addSubview(label);
    return label;
  };
  title_ = add(UIFont::boldSystemFontOfSize(17), Style::textColor());
  message_ = add(UIFont::systemFontOfSize(13), Style::secondaryTextColor());
}

void AlertPanel::setTexts(const String& title, const String& message) {
  title_->setText(title);
  message_->setText(message);
  setNeedsLayout();
}
void AlertPanel::setButtons(const std::vector<Ref<UIAlertAction>>& actions, const Ref<UIAlertAction>& preferred,
                            const Object& target, Selector press) {
  // Empties the list before the new buttons are made, since each tag is taken from the current
  // size of the list and must start at 0.
  for (auto& previousButton : std::exchange(buttons_, {})) previousButton->removeFromSuperview();
  boldButton_ = cancelButton_ = nullptr;
  for (auto& action : actions) {
    bool destroys = action->style() == UIAlertActionStyleDestructive;
    auto button = Style::createButton(action->title(), destroys ? Style::Role::Destructive : Style::Role::Choice);
    button->setTag(int64_t(buttons_.size()));
    button->addTargetActionForControlEvents(target, press, UIControlEventTouchUpInside);
    buttons_.push_back(button);
    addSubview(button);
    // A single button takes the part of the cancel button whatever its style, so that both keys
    // can press it. A destructive one doesn't, so it needs to be the preferred action before a key
    // can press it.
    bool isOnlyAnswer = actions.size() == 1 && !destroys;
    if (action->style() == UIAlertActionStyleCancel || isOnlyAnswer) cancelButton_ = button;
    if (action == preferred) boldButton_ = button;
  }
  // Both can still be null here, for example with two default actions and no preferred one. Then
  // neither key has an effect.
  if (!boldButton_) boldButton_ = cancelButton_;
  if (boldButton_) Style::setRole(*boldButton_, Style::Role::Preferred);
  setNeedsLayout();
}

// Return presses the bold button. Escape presses the cancel button, or the bold one if there is no cancel button.
std::function<void()> AlertPanel::actionForKey(const KeyInput& key) {
  using Key = KeyInput::Key;
  // Seconds without typing before a key can press a button. Otherwise a user who is still typing could answer by
  // accident.
  constexpr double pause = 1.5;
  if (key.key == Key::Text || key.key == Key::Backspace) return [this] { lastTyped = CACurrentMediaTime(); };
  Ref<UIButton> button;
  if (key.key == Key::Return) button = boldButton_;
  if (key.key == Key::Escape) button = cancelButton_ ? cancelButton_ : boldButton_;
  if (!button) return {};
  // Returns a function that does nothing, not an empty one, so the caller can tell a key that came
  // too early from a key without a button.
  if (CACurrentMediaTime() - lastTyped < pause) return [] {};
  return [button] { button->sendActionsForControlEvents(UIControlEventTouchUpInside); };
}

// ---- layout

CGFloat AlertPanel::layOutTextsAndReturnHeight() const {
  // Also positions the labels. A title of height 21 and a message of height 32 give 20 + 21 + 4 +
  // 32 + 4 = 81, then 81 - 4 + 20 = 97. A label without text adds neither height nor gap.
  CGFloat y = edge;
  for (auto& label : {title_, message_}) {
    auto height = label->text() ? label->sizeThatFits({width - 2 * margin, 0}).height : 0;
    label->setFrame({{margin, y}, {width - 2 * margin, height}});
    if (height) y += height + gap;
  }
  return std::ceil(y - gap + edge);
}
bool AlertPanel::buttonsFitSideBySide() const {
  return buttons_.size() == 2 &&
         std::all_of(buttons_.begin(), buttons_.end(), [](auto& b) { return b->sizeThatFits({}).width <= width / 2; });
}
CGFloat AlertPanel::buttonsHeight() const {
  // Each row has a separator above it. At a scale of 2, a single row takes 44.5 points, and three
  // buttons in a column take 133.5.
  return CGFloat(buttonsFitSideBySide() ? 1 : buttons_.size()) * (Style::buttonHeight + separatorWidth());
}
CGSize AlertPanel::sizeThatFits(CGSize available) const {
  auto buttons = buttonsHeight();
  // Only the text area shrinks on a low screen, never the buttons. With 320 points available and
  // one row of 44.5, the texts get at most 320 - 40 - 44.5 = 235.5 and scroll if they need more.
  return {width, std::min(layOutTextsAndReturnHeight(), available.height - 2 * spacing - buttons) + buttons};
}

void AlertPanel::layoutSubviews() {
  UIView::layoutSubviews();
  CGFloat y = bounds().size.height - buttonsHeight();
  textArea_->setContentSize({width, layOutTextsAndReturnHeight()});
  textArea_->setFrame({{}, {width, y}});

  // The cancel button is the left one of two buttons in a row, or the lowest one in a column.
  bool beside = buttonsFitSideBySide();
  // Sorts a copy, because `buttons_` must stay in the order of the tags.
  auto ordered = buttons_;
  // Elements for which the condition holds come first: in a row that is the cancel button, in a
  // column all the others. The others keep their order.
  std::stable_partition(ordered.begin(), ordered.end(), [&](auto& b) { return (b == cancelButton_) == beside; });
  CGFloat half = (width - separatorWidth()) / 2;
  for (size_t i = 0; i < ordered.size(); ++i) {
    CGFloat x = beside ? CGFloat(i) * (half + separatorWidth()) : 0;
    CGFloat row = beside ? 0 : CGFloat(i) * (Style::buttonHeight + separatorWidth());
    ordered[i]->setFrame({{x, y + row + separatorWidth()}, {beside ? half : width, Style::buttonHeight}});
  }
}
