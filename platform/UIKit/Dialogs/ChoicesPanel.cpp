/*
 * Stacks ready-made buttons below an optional title, all inside one scroll view. `sizeThatFits`
 * and `layoutSubviews` use the same two height calculations, so the content scrolls exactly when
 * the panel is lower than its content.
 */
#include "platform/UIKit/Dialogs/ChoicesPanel.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/Dialogs/DialogStyle.h"

IMPLEMENT(ChoicesPanel)

static constexpr CGFloat margin = 16, line = 0.5;

void ChoicesPanel::init(const String& title, const std::vector<Ref<UIButton>>& choices) {
  UIView::init();
  choices_ = choices;
  setBackgroundColor(DialogStyle::separatorColor());  // visible as thin lines between the buttons
  layer()->setCornerRadius(DialogStyle::radius);
  setClipsToBounds(true);
  addSubview(list_ = make<UIScrollView>());
  list_->addSubview(heading_ = make<UIView>());
  heading_->setBackgroundColor(DialogStyle::backgroundColor());
  heading_->addSubview(title_ = make<UILabel>());
  title_->setFont(UIFont::systemFontOfSize(13));
  title_->setTextColor(DialogStyle::secondaryTextColor());
  title_->setTextAlignment(NSTextAlignmentCenter);
  title_->setNumberOfLines(0);
  title_->setText(title);
  for (auto& choice : choices_) list_->addSubview(choice);
}

CGFloat ChoicesPanel::titleHeight(CGFloat width) const {
  auto text = title_->text();
  // Without a title the heading has no height, not even its margins. A text of 31.2 points gives
  // 32 + 32 = 64.
  return text && text->length() ? std::ceil(title_->sizeThatFits({width - 2 * margin, 0}).height) + 2 * margin : 0;
}
CGFloat ChoicesPanel::contentHeight(CGFloat width) const {
  auto title = titleHeight(width);
  CGFloat rows = CGFloat(choices_.size()) * (DialogStyle::buttonHeight + line);
  // With a title, a line precedes each button: three buttons add 133.5 points. Without one, the
  // first button needs no line, which leaves 133. The maximum keeps an empty panel from getting a
  // height of -0.5.
  return title > 0 ? title + rows : std::max(0.0, rows - line);
}
CGSize ChoicesPanel::sizeThatFits(CGSize available) const {
  return {available.width, std::min(contentHeight(available.width), available.height)};
}

void ChoicesPanel::layoutSubviews() {
  UIView::layoutSubviews();
  if (!list_) return;  // the view was created by its class name, so `init(title, choices)` wasn't called
  auto width = bounds().size.width, y = titleHeight(width);
  list_->setFrame(bounds());
  list_->setContentSize({width, contentHeight(width)});
  heading_->setFrame({{}, {width, y}});
  title_->setFrame(CGRectInset(heading_->bounds(), margin, margin));
  // Leaves the line below the title uncovered, so the panel's background shows there.
  if (y > 0) y += line;
  for (auto& choice : choices_) {
    choice->setFrame({{0, y}, {width, DialogStyle::buttonHeight}});
    y += DialogStyle::buttonHeight + line;
  }
}
