#include "app/Classes/Classes-iPhone/QVDiPhoneFeaturedViewCellController.h"

#include "app/Classes/FilmScreens.h"
#include "app/Classes/Framework/QVDNSDictionary+TableViewAttributes.h"
#include "app/Classes/QVDFilmView.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"

IMPLEMENT(QVDiPhoneFeaturedViewCellController)

using Row = QVDiPhoneFeaturedViewCellController;

// The table lies on its side: across it, a page is as wide as the screen.
static CGSize page(Class&, const Object&, const Dictionary& params) {
  return {bounds(params).height, bounds(params).width};
}
static uint64_t flags(Class&, const Object&, const Dictionary&) { return QWItemViewFlagSelectable; }
[[maybe_unused]] static const bool known =
    Row::theClass().extend({rowSizeForObjectWithParams.by<page>(), flagsForObjectWithParams.by<flags>()});

static constexpr int64_t filmTag = 1;

void Row::initTableViewCell(Cell cell) {
  cell->setSelectionStyle(UITableViewCellSelectionStyleNone);
  auto film = inflateViewFromStyleWithId("FeaturedFilm");
  film->setTag(filmTag);
  film->setFrame(cell->contentView()->bounds());
  film->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  cell->contentView()->addSubview(film);
}
void Row::setupCell(Cell cell) {
  super::setupCell(cell);
  as<QVDFilmView>(cell->contentView()->viewWithTag(filmTag))->setMovie(as<QVDMovie>(value()));
  auto next = NSIndexPath::indexPathForRowInSection(indexPath()->row() + 1, indexPath()->section());
  fetchPictureInAdvance(as<QVDMovie>(parentTableViewController()->objectAtIndexPath(next)));
}
void Row::didSelectRow() { openFilm(as<QVDMovie>(value()), parentTableViewController()); }
