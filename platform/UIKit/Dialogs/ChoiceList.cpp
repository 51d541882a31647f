/*
 * Presents a flat list of choices as a table with one section for each group. Outside the table, a
 * choice is known by its index in the flat list, and two helpers convert between that index and
 * the table's section and row. Touches arrive through the table's delegate methods and keys
 * through `handleKey`, and both report the result through `onChoice`, which must be set before the
 * user can choose. The list doesn't close itself. The checkmark stays at the current choice while
 * the highlight moves.
 */
#include "platform/UIKit/Dialogs/ChoiceList.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Graphics/NSString+Drawing.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Dialogs/DialogStyle.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(ChoiceList)

static constexpr CGFloat margin = 15;
static Ref<UIFont> textFont() { return UIFont::systemFontOfSize(17); }
CGFloat ChoiceList::Group::headingHeight() const { return title && title->length() ? 32 : 0; }

// ---- rows

void ChoiceList::loadView() {
  table_ = make<UITableView>();
  table_->setBackgroundColor(DialogStyle::backgroundColor());
  table_->setRowHeight(DialogStyle::buttonHeight);
  table_->setSeparatorColor(DialogStyle::separatorColor());
  table_->setDataSource(this);
  table_->setDelegate(this);
  setView(table_);
}

void ChoiceList::setChoices(std::vector<Choice> choices, int64_t current) {
  constexpr CGFloat mark = 40, narrowest = 200, widest = 480;
  choices_ = std::move(choices);
  checked_ = current;
  groups_.clear();
  CGSize size;
  for (auto& choice : choices_) {
    // Only neighbours are compared. Choices with the groups A, A, B, A become three sections,
    // whose first indexes are 0, 2 and 3.
    if (groups_.empty() || !equal(choice.group, groups_.back().title)) {
      // The distance from the start of the vector is the index of the choice, so the loop must go
      // through references and not copies.
      groups_.push_back({choice.group, &choice - choices_.data()});
      size.height += groups_.back().headingHeight();
    }
    ++groups_.back().count;
    size.width = std::max(size.width, sizeWithFont(choice.title, textFont()).width);
    size.height += DialogStyle::buttonHeight;
  }
  // A longest title of 151.2 points gives 152 + 30 + 40 = 222. Short titles end up at 200, and
  // very long ones at 480.
  size.width = std::clamp(std::ceil(size.width) + 2 * margin + mark, narrowest, widest);
  setContentSizeForViewInPopover(size);
  // Makes sure that the view is loaded, since `table_` is null until `loadView` has run.
  view();
  table_->reloadData();
  // Must follow the reload, because the path refers to the new sections and rows.
  highlightChoice(current);
}

Ref<UITableViewCell> ChoiceList::tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) {
  auto cell = table->dequeueReusableCellWithIdentifier("choice");
  if (!cell) {
    cell = make<UITableViewCell>(UITableViewCellStyleDefault, "choice");
    cell->setBackgroundColor(DialogStyle::backgroundColor());
    auto pressed = make<UIView>();
    pressed->setBackgroundColor(DialogStyle::pressedBackgroundColor());
    cell->setSelectedBackgroundView(pressed);
  }
  auto index = indexOfChoiceAt(path);
  auto& choice = choices_[size_t(index)];
  // A reused cell still shows its previous row, so everything that depends on the choice is set
  // again each time, even the full opacity and the missing checkmark.
  cell->textLabel()->setFont(textFont());
  cell->textLabel()->setText(choice.title);
  cell->textLabel()->setTextColor(DialogStyle::textColor());
  cell->textLabel()->setAlpha(choice.isEnabled ? 1 : 0.4);
  cell->setAccessoryType(index == checked_ ? UITableViewCellAccessoryCheckmark : UITableViewCellAccessoryNone);
  return cell;
}
CGFloat ChoiceList::tableViewHeightForHeaderInSection(TableView, int64_t section) {
  return groups_[size_t(section)].headingHeight();
}
Ref<UIView> ChoiceList::tableViewViewForHeaderInSection(TableView, int64_t section) {
  auto& group = groups_[size_t(section)];
  if (!group.headingHeight()) return {};
  auto heading = make<UIView>(CGRectMake(0, 0, 2 * margin, group.headingHeight()));
  heading->setBackgroundColor(DialogStyle::backgroundColor());
  // The label starts with no width in a heading that is 30 points wide. Because it grows along
  // with the heading, it stays 30 points narrower: 270 in a heading of 300.
  auto title = make<UILabel>(CGRectMake(margin, 0, 0, group.headingHeight()));
  title->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
  title->setFont(UIFont::boldSystemFontOfSize(13));
  title->setTextColor(DialogStyle::secondaryTextColor());
  title->setText(group.title);
  heading->addSubview(title);
  return heading;
}

// ---- choosing

int64_t ChoiceList::indexOfChoiceAt(const IndexPath& path) const {
  return groups_[size_t(path->section())].first + path->row();
}
IndexPath ChoiceList::tableViewWillSelectRowAtIndexPath(TableView, const IndexPath& path) {
  // A null path refuses the selection, so a disabled row can't be chosen by touch.
  return choices_[size_t(indexOfChoiceAt(path))].isEnabled ? path : nullptr;
}
void ChoiceList::tableViewDidSelectRowAtIndexPath(TableView, const IndexPath& path) { onChoice(indexOfChoiceAt(path)); }

void ChoiceList::handleKey(const KeyInput& key) {
  using Key = KeyInput::Key;
  auto end = int64_t(choices_.size());
  if (key.command) return;
  switch (key.key) {
    // Without a highlighted row, Up starts behind the last row and Down starts at -1, before the
    // first. Of five choices, Up then tries index 4 first and Down index 0.
    case Key::Up: return highlightNextFrom(highlighted_ == none ? end : highlighted_, -1);
    case Key::Down: return highlightNextFrom(highlighted_, 1);
    case Key::Home: return highlightNextFrom(-1, 1);
    case Key::End: return highlightNextFrom(end, -1);
    case Key::Return:
    // Without a highlighted row this passes `none`, which counts as cancelling.
    case Key::Tab: return onChoice(highlighted_);
    case Key::Escape: return onChoice(none);
    case Key::Text: return highlightChoiceStartingWith(key.text);
    default: return;
  }
}
IndexPath ChoiceList::indexPathOfChoice(int64_t index) const {
  auto begins = [&](auto& group) { return group.first <= index; };
  // Searches from the back for the last group that begins at or before the index. With groups that
  // begin at 0, 2 and 3, index 2 is row 0 of section 1. For `none` no group matches, so the path
  // is null.
  auto group = std::find_if(groups_.rbegin(), groups_.rend(), begins);
  if (group == groups_.rend()) return {};
  return NSIndexPath::indexPathForRowInSection(index - group->first, groups_.rend() - group - 1);
}
void ChoiceList::highlightChoice(int64_t index) {
  highlighted_ = index;
  auto path = indexPathOfChoice(index);
  if (!path) return;
  // Selecting with this position doesn't scroll, so the next call brings the row into view.
  table_->selectRowAtIndexPathAnimatedScrollPosition(path, false, UITableViewScrollPositionNone);
  table_->scrollToRowAtIndexPathAtScrollPositionAnimated(path, UITableViewScrollPositionNone, false);
}
// Scrolls the highlighted row to the middle when the list opens, and whenever its height changes, for example because
// the device was rotated.
void ChoiceList::viewDidLayoutSubviews() {
  auto height = table_->bounds().size.height;
  // Stores the new height and compares the old one. Layout passes at an unchanged height end here,
  // so they don't undo the user's scrolling.
  if (std::exchange(height_, height) == height) return;
  if (auto path = indexPathOfChoice(highlighted_))
    table_->scrollToRowAtIndexPathAtScrollPositionAnimated(path, UITableViewScrollPositionMiddle, false);
}
void ChoiceList::highlightNextFrom(int64_t from, int64_t direction) {
  // Skips disabled rows and stops at the ends of the list. If no enabled row is left in that
  // direction, the highlight stays where it is.
  for (auto i = from + direction; i >= 0 && i < int64_t(choices_.size()); i += direction)
    if (choices_[size_t(i)].isEnabled) return highlightChoice(i);
}
// Highlights the next row that starts with the typed letters. Letters that are typed without a pause belong together:
// "c", "a" finds "Canada". Typing the same letter again moves on to the next row that starts with it.
void ChoiceList::highlightChoiceStartingWith(const std::string& text) {
  constexpr double pause = 1;
  auto now = CACurrentMediaTime();
  // The pause is measured from the previous key and not from the first one, so a long word can be
  // typed slowly.
  if (now - std::exchange(typedAt_, now) > pause) typed_.clear();
  // A space chooses the row only at the start of typing. Within a word it is a letter like others,
  // as in "New York".
  if (text == " " && typed_.empty()) return onChoice(highlighted_);
  if (typed_ != text) typed_ += text;
  auto count = int64_t(choices_.size());
  // A single letter starts at the row after the highlighted one, and a longer text at the
  // highlighted row itself, which may still match. After "c" has found "Canada", "ca" stays there.
  // With a single letter, the highlighted row is tried last.
  for (int64_t i = typed_ == text; i <= count; ++i) {
    // Adding the count keeps the index from being negative when nothing is highlighted: with ten
    // choices, (-1 + 1 + 10) % 10 is 0, the first row.
    auto index = (highlighted_ + i + count) % count;
    auto& choice = choices_[size_t(index)];
    auto begins = choice.title->rangeOfString(typed_, NSCaseInsensitiveSearch | NSAnchoredSearch).length > 0;
    if (begins && choice.isEnabled) return highlightChoice(index);
  }
}
