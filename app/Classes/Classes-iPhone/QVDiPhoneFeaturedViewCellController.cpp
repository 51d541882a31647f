#include "app/Classes/Classes-iPhone/QVDiPhoneFeaturedViewCellController.h"

#include "app/Classes/Films/QVDFilmView.h"
#include "app/Classes/Framework/QVDNSDictionary+TableViewAttributes.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"

IMPLEMENT(QVDiPhoneFeaturedViewCellController)

using Row = QVDiPhoneFeaturedViewCellController;

// The table is rotated by 90 degrees, so the height of a row is the width of the screen.
static CGSize pageSize(Class&, const Object&, const Dictionary& params) {
  return {bounds(params).height, bounds(params).width};
}
[[maybe_unused]] static const bool known =
    Row::theClass().extend({rowSizeForObjectWithParams.implementedBy<pageSize>()});

Row::RowView Row::rowView() const { return {"FeaturedFilm", QVDFilmView::theClass(), {}}; }
void Row::initTableViewCell(Cell cell) {
  super::initTableViewCell(cell);
  cell->setSelectionStyle(UITableViewCellSelectionStyleNone);
}
void Row::updateView(const Ref<UIView>& view) {
  super::updateView(view);
  auto next = NSIndexPath::indexPathForRowInSection(indexPath()->row() + 1, indexPath()->section());
  as<QVDFilmView>(view)->prefetchPictureOf(as<QVDMovie>(parentTableViewController()->objectAtIndexPath(next)));
}
