// The headers and footers of a table's sections.
#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Lists/UITableHeaderFooterView.h"
#include "platform/UIKit/Views/UILabel.h"

String UITableView::sectionTitle(SectionViewKind kind, int64_t section) {
  auto source = dataSource();
  if (!source) return {};
  auto title = kind == Header ? source->tableViewTitleForHeaderInSection(this, section)
                              : source->tableViewTitleForFooterInSection(this, section);
  return title && title->length() ? title : nullptr;
}

static Ref<UITableHeaderFooterView> makeTitleView(const Ref<UITableView>& table, const String& title, bool isFooter) {
  auto view = make<UITableHeaderFooterView>();
  view->setFooter(isFooter);
  view->setTableView(table);
  view->textLabel()->setText(title);
  return view;
}

// Returns the height of a section's header or footer. In a grouped table, there is a gap between groups even if the
// delegate returns 0, but not if the table scrolls by pages.
CGFloat UITableView::sectionViewHeight(SectionViewKind kind, int64_t section) {
  constexpr CGFloat gap = 17.5;
  auto delegate = delegate_.get();
  CGFloat height = !delegate        ? UITableViewAutomaticDimension
                   : kind == Header ? delegate->tableViewHeightForHeaderInSection(this, section)
                                    : delegate->tableViewHeightForFooterInSection(this, section);
  bool isGrouped = style_ == UITableViewStyleGrouped;
  if (!std::isfinite(height)) return 0;
  if (height > 0 || (height == 0 && !isGrouped)) return height;
  if (auto title = sectionTitle(kind, section))
    return makeTitleView(this, title, kind == Footer)->sizeThatFits({bounds().size.width, 0}).height;
  if (!isGrouped || pagingEnabled()) return 0;
  return kind == Header && section == 0 ? 2 * gap : gap;
}

Ref<UIView> UITableView::requestSectionView(SectionViewKind kind, int64_t section, const Ref<UIView>& previous) {
  if (auto delegate = delegate_.get())
    if (auto view = kind == Header ? delegate->tableViewViewForHeaderInSection(this, section)
                                   : delegate->tableViewViewForFooterInSection(this, section))
      return view;
  auto title = sectionTitle(kind, section);
  if (!title) return {};
  auto titleView = as<UITableHeaderFooterView>(previous);
  if (!titleView) return makeTitleView(this, title, kind == Footer);
  titleView->textLabel()->setText(title);
  return titleView;
}

// In a plain table, the header of the topmost visible section stays at the top until the end of the section's rows
// pushes it out.
CGRect UITableView::sectionViewFrame(SectionViewKind kind, int64_t section) const {
  auto span = kind == Header ? rows_.header(section) : rows_.footer(section);
  if (drag_) span.top += drag_->displacementOf({section, kind == Header ? -1 : std::numeric_limits<int64_t>::max()});
  if (kind == Header && style_ == UITableViewStylePlain) {
    CGFloat visibleTop = bounds().origin.y + std::max(0.0, contentInset().top);
    CGFloat lowestTop = rows_.footer(section).top - span.height;
    span.top = std::max(span.top, std::min(visibleTop, lowestTop));
  }
  return fullWidthFrame(span);
}

// During an update, headers and footers move together with their rows, also when they become visible or disappear.
void UITableView::layOutSectionViews(SectionViewKind kind, const std::vector<int64_t>& sections,
                                     const ListUpdate* update) {
  auto oldViews = std::exchange(sectionViews_[kind], {});
  auto& newViews = sectionViews_[kind];
  for (auto s : sections) {
    auto frame = sectionViewFrame(kind, s);
    if (frame.size.height <= 0) continue;
    auto found = oldViews.find(s);
    auto oldView = found == oldViews.end() ? nullptr : found->second;
    auto view = oldView && !needsSectionViews_ ? oldView : requestSectionView(kind, s, oldView);
    if (!view) continue;
    newViews[s] = view;
    if (view->superview() != this) {
      auto startFrame = oldView ? oldView->frame() : frame;
      if (auto oldSection = update && !oldView ? update->oldSection(s) : -1; oldSection >= 0)
        startFrame =
            fullWidthFrame(kind == Header ? previousRows_.header(oldSection) : previousRows_.footer(oldSection));
      UIView::performWithoutAnimation([&] { view->setFrame(startFrame); });
      addSubview(view);
    }
    view->setFrame(frame);
  }
  for (auto& [s, view] : oldViews)
    if (!isShownSectionView(view))
      update && !newViews.count(s) ? removeSectionViewAfterUpdate(kind, s, view) : view->removeFromSuperview();
}
bool UITableView::isShownSectionView(const Ref<UIView>& sectionView) const {
  for (auto& views : sectionViews_)
    for (auto& [section, view] : views)
      if (view == sectionView) return true;
  return false;
}
// Moves a header or footer away with its rows, and then removes it. The surrounding animation determines the duration.
// The size doesn't change, because delegates may return the view's current height as the height of its header.
void UITableView::removeSectionViewAfterUpdate(SectionViewKind kind, int64_t section, const Ref<UIView>& view) {
  UIView::animateWithDurationAnimationsCompletion(
      0,
      [&] {
        view->setFrame({sectionViewFrame(kind, section).origin, view->frame().size});
      },
      [table = Weak<UITableView>(this), view](bool) {
        auto self = table.get();
        if (self && !self->isShownSectionView(view)) view->removeFromSuperview();
      });
}
