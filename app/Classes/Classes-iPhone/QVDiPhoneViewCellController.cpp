#include "app/Classes/Classes-iPhone/QVDiPhoneViewCellController.h"

#include "app/Classes/Classes-iPhone/QVDiPhoneFeedViewController.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Films/QVDChannelView.h"
#include "app/Classes/Films/QVDFilmView.h"
#include "app/Classes/Framework/QVDNSDictionary+TableViewAttributes.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"

IMPLEMENT(QVDiPhoneViewCellController)
IMPLEMENT(QVDiPhoneMovieViewCellController)
IMPLEMENT(QVDiPhoneChannelViewCellController)

using Row = QVDiPhoneViewCellController;
using FilmRow = QVDiPhoneMovieViewCellController;
using ChannelRow = QVDiPhoneChannelViewCellController;

static constexpr int64_t viewTag = 1;

void Row::initTableViewCell(Cell cell) {
  auto [name, kind, insets] = rowView();
  auto view = inflatePartFromStyleWithId(name, kind);
  view->setTag(viewTag);
  view->setFrame(UIEdgeInsetsInsetRect(cell->contentView()->bounds(), insets));
  view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  cell->contentView()->addSubview(view);
}
void Row::setupCell(Cell cell) {
  super::setupCell(cell);
  if (auto view = cell->contentView()->viewWithTag(viewTag))
    updateView(view);  // null if the inspector has changed the tag
}

// ---- rows for films and channels. The list decides whether they can be edited.

static CGSize listRowSize(Class&, const Object&, const Dictionary&) { return {320, 100}; }
static uint64_t listRowFlags(Class&, const Object&, const Dictionary& params) {
  return editable(params) ? QWItemViewFlagAll : QWItemViewFlagSelectable;
}
[[maybe_unused]] static const bool known =
    FilmRow::theClass().extend({rowSizeForObjectWithParams.implementedBy<listRowSize>(),
                                flagsForObjectWithParams.implementedBy<listRowFlags>()}) &&
    ChannelRow::theClass().extend({rowSizeForObjectWithParams.implementedBy<listRowSize>(),
                                   flagsForObjectWithParams.implementedBy<listRowFlags>()});

FilmRow::RowView FilmRow::rowView() const { return {"Film", QVDFilmView::theClass(), {8, 16, 8, 16}}; }
void FilmRow::updateView(const Ref<UIView>& view) { as<QVDFilmView>(view)->setMovie(as<QVDMovie>(value())); }
void FilmRow::didSelectRow() { openFilm(as<QVDMovie>(value()), containerController()); }

ChannelRow::RowView ChannelRow::rowView() const { return {"Channel", QVDChannelView::theClass(), {8, 16, 8, 16}}; }
void ChannelRow::updateView(const Ref<UIView>& view) { as<QVDChannelView>(view)->setItem(value()); }
void ChannelRow::didSelectRow() { pushFromRow(this, make<QVDiPhoneChannelFeedViewController>(value())); }
