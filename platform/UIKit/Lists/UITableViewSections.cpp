// The headers and footers of a table's sections.
#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Lists/UITableHeaderFooterView.h"
#include "platform/UIKit/Views/UILabel.h"

String UITableView::sectionTitle(SectionViewKind strip, int64_t section) {
  auto source = dataSource();
  if (!source) return {};
  auto title = strip == Header ? source->tableViewTitleForHeaderInSection(this, section)
                               : source->tableViewTitleForFooterInSection(this, section);
  return title && title->length() ? title : nullptr;
}

static Ref<UITableHeaderFooterView> titled(const Ref<UITableView>& table, const String& title, bool isFooter) {
  auto view = make<UITableHeaderFooterView>();
  view->setFooter(isFooter);
  view->setTableView(table);
  view->textLabel()->setText(title);
  return view;
}

// Groups stand apart, also where nobody names a height; pages leave no room between them.
CGFloat UITableView::sectionViewHeight(SectionViewKind strip, int64_t section) {
  constexpr CGFloat gap = 17.5;
  auto told = delegate_.get();
  CGFloat height = !told             ? UITableViewAutomaticDimension
                   : strip == Header ? told->tableViewHeightForHeaderInSection(this, section)
                                     : told->tableViewHeightForFooterInSection(this, section);
  bool isGrouped = style_ == UITableViewStyleGrouped;
  if (!std::isfinite(height)) return 0;
  if (height > 0 || (height == 0 && !isGrouped)) return height;
  if (auto title = sectionTitle(strip, section))
    return titled(this, title, strip == Footer)->sizeThatFits({bounds().size.width, 0}).height;
  if (!isGrouped || pagingEnabled()) return 0;
  return strip == Header && section == 0 ? 2 * gap : gap;
}

Ref<UIView> UITableView::requestSectionView(SectionViewKind strip, int64_t section, const Ref<UIView>& former) {
  if (auto told = delegate_.get())
    if (auto view = strip == Header ? told->tableViewViewForHeaderInSection(this, section)
                                    : told->tableViewViewForFooterInSection(this, section))
      return view;
  auto title = sectionTitle(strip, section);
  if (!title) return {};
  auto own = as<UITableHeaderFooterView>(former);
  if (!own) return titled(this, title, strip == Footer);
  own->textLabel()->setText(title);
  return own;
}

// The header of a plain table's uppermost section stays in sight until the next one pushes it out.
CGRect UITableView::sectionViewFrame(SectionViewKind strip, int64_t section) const {
  auto span = strip == Header ? rows_.header(section) : rows_.footer(section);
  if (drag_) span.top += drag_->displacementOf({section, strip == Header ? -1 : std::numeric_limits<int64_t>::max()});
  if (strip == Header && style_ == UITableViewStylePlain) {
    CGFloat top = bounds().origin.y + std::max(0.0, contentInset().top);
    CGFloat lowest = rows_.footer(section).top - span.height;
    span.top = std::max(span.top, std::min(top, lowest));
  }
  return fullWidthFrame(span);
}

// In an update they move with their rows: into sight from where they were, and out of it.
void UITableView::layOutSectionViews(SectionViewKind strip, const std::vector<int64_t>& sections,
                                     const ListUpdate* update) {
  auto former = std::exchange(sectionViews_[strip], {});
  auto& shown = sectionViews_[strip];
  for (auto s : sections) {
    auto place = sectionViewFrame(strip, s);
    if (place.size.height <= 0) continue;
    auto at = former.find(s);
    auto had = at == former.end() ? nullptr : at->second;
    auto view = had && !needsSectionViews_ ? had : requestSectionView(strip, s, had);
    if (!view) continue;
    shown[s] = view;
    if (view->superview() != this) {
      auto from = had ? had->frame() : place;
      if (auto before = update && !had ? update->oldSection(s) : -1; before >= 0)
        from = fullWidthFrame(strip == Header ? previousRows_.header(before) : previousRows_.footer(before));
      UIView::performWithoutAnimation([&] { view->setFrame(from); });
      addSubview(view);
    }
    view->setFrame(place);
  }
  for (auto& [s, view] : former)
    if (!isShownSectionView(view))
      update && !shown.count(s) ? removeSectionViewAfterUpdate(strip, s, view) : view->removeFromSuperview();
}
bool UITableView::isShownSectionView(const Ref<UIView>& strip) const {
  for (auto& strips : sectionViews_)
    for (auto& [section, view] : strips)
      if (view == strip) return true;
  return false;
}
// It keeps its size, by which its owner may measure it.
void UITableView::removeSectionViewAfterUpdate(SectionViewKind strip, int64_t section, const Ref<UIView>& view) {
  UIView::animateWithDurationAnimationsCompletion(
      0,
      [&] {
        view->setFrame({sectionViewFrame(strip, section).origin, view->frame().size});
      },
      [table = Weak<UITableView>(this), view](bool) {
        auto self = table.get();
        if (self && !self->isShownSectionView(view)) view->removeFromSuperview();
      });
}
