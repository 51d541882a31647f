#include "platform/UIKit/Bars/UISearchBar.h"

#include "platform/Graphics/IconPath.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Device/SystemWords.h"

IMPLEMENT(UISearchBar)

namespace {
// The magnifying glass inside the text field.
class SearchIcon : public UIView {
  OBJECT(SearchIcon, UIView)
  void drawRect(CGRect) override {
    UIColor::grayColor()->setStroke();
    strokeIcon(UIGraphicsGetCurrentContext(), "A 13 13 5 0 360 Z M 17 17 L 21 21", 1.5);
  }
};
IMPLEMENT(SearchIcon)
}  // namespace

void UISearchBar::init(CGRect frame) {
  UIView::init(frame);
  setBackgroundColor(UIColor::colorWithWhiteAlpha(0.97, 1));  // opaque, because list rows scroll behind the bar
  field_ = make<UITextField>();
  field_->setBorderStyle(UITextBorderStyleRoundedRect);
  field_->setClearButtonMode(UITextFieldViewModeWhileEditing);
  field_->setPlaceholder(systemWord("Search"));
  field_->setDelegate(this);
  auto icon = make<SearchIcon>(CGRectMake(0, 0, 28, 28));
  icon->setOpaque(false);
  field_->setLeftView(icon);
  field_->setLeftViewMode(UITextFieldViewModeAlways);
  field_->addTargetActionForControlEvents(this, "type:", UIControlEventEditingChanged);
  addSubview(field_);
}

String UISearchBar::text() const { return field_->text(); }
void UISearchBar::setText(String text) {
  change("text", [&] { field_->setText(text); });
}
String UISearchBar::placeholder() const { return field_->placeholder(); }
void UISearchBar::setPlaceholder(String text) {
  change("placeholder", [&] { field_->setPlaceholder(text); });
}
Ref<UITextField> UISearchBar::textField() const { return field_; }

Array UISearchBar::scopeButtonTitles() const { return scopeTitles_; }
void UISearchBar::setScopeButtonTitles(Array titles) {
  change("scopeButtonTitles", [&] { scopeTitles_ = titles; });
  if (scopes_) scopes_->removeFromSuperview();
  scopes_ = titles && titles->count() ? make<UISegmentedControl>(titles) : nullptr;
  if (!scopes_) return;
  scopes_->setSelectedSegmentIndex(0);
  scopes_->addTargetActionForControlEvents(this, "chooseScope:", UIControlEventValueChanged);
  addSubview(scopes_);
  setNeedsLayout();
}
int64_t UISearchBar::selectedScopeButtonIndex() const { return scopes_ ? scopes_->selectedSegmentIndex() : 0; }
void UISearchBar::setSelectedScopeButtonIndex(int64_t index) {
  change("selectedScopeButtonIndex", [&] {
    if (scopes_) scopes_->setSelectedSegmentIndex(index);
  });
}

CGSize UISearchBar::sizeThatFits(CGSize size) const {
  return {size.width, scopes_ && showsScopeBar() ? 2 * rowHeight : rowHeight};
}
void UISearchBar::layoutSubviews() {
  UIView::layoutSubviews();
  constexpr CGFloat margin = 8, height = 28;
  CGFloat width = bounds().size.width - 2 * margin;
  // If the bar is only high enough for one row, the scopes are beside the field.
  bool isBeside = scopes_ && showsScopeBar() && bounds().size.height < 2 * rowHeight;
  CGFloat share = isBeside ? (width - margin) / 2 : width;
  field_->setFrame(CGRectMake(margin, margin, share, height));
  if (!scopes_) return;
  scopes_->setHidden(!showsScopeBar());
  scopes_->setFrame(isBeside ? CGRectMake(margin + share + margin, margin, share, height)
                             : CGRectMake(margin, rowHeight + margin / 2, width, height));
}

// ---- events

void UISearchBar::type(const Object&) {
  if (auto listener = delegate()) listener->searchBarTextDidChange(this, text());
}
void UISearchBar::chooseScope(const Object&) {
  if (auto listener = delegate())
    listener->searchBarSelectedScopeButtonIndexDidChange(this, selectedScopeButtonIndex());
}
bool UISearchBar::textFieldShouldReturn(TextField) {
  if (auto listener = delegate()) listener->searchBarSearchButtonClicked(this);
  return false;
}
void UISearchBar::textFieldDidEndEditing(TextField) {
  if (auto listener = delegate()) listener->searchBarTextDidEndEditing(this);
}
