#include "app/Classes/Framework/QVDFeedSourceViewCellController.h"

#include "app/Classes/Framework/QVDNSDictionary+TableViewAttributes.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Graphics/UIColor.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QVDFeedSourceViewCellControllerStyle)
IMPLEMENT(QVDFeedSourceViewCellController)

using Row = QVDFeedSourceViewCellController;
using RowStyle = QVDFeedSourceViewCellControllerStyle;

Ref<RowStyle> RowStyle::defaultStyle() {
  static const auto& shared = *new Ref<RowStyle>([] {
    auto style = make<RowStyle>();
    style->setNoItemsMessage("No Object");
    style->setOneItemMessage("1 Object");
    style->setManyItemsMessage("Objects");
    style->setBackgroundColor(UIColor::clearColor());
    style->setTextColor(UIColor::whiteColor());
    style->setIndicatorStyle(UIActivityIndicatorViewStyleWhite);
    return style;
  }());
  return shared;
}
Ref<RowStyle> Row::rowStyle() const {
  auto customStyle = as<RowStyle>(controllerQVDStyle(*this));
  return customStyle ? customStyle : RowStyle::defaultStyle();
}

// ---- size, computed before a row exists

static CGSize rowSize(Class&, const Object&, const Dictionary& params) {
  return pagingEnabled(params) ? CGSize{-1, -1} : CGSize{320, 44};  // takes no space in a paged table
}
[[maybe_unused]] static const bool known =
    Row::theClass().extend({rowSizeForObjectWithParams.implementedBy<rowSize>()});

// ---- cell

enum { IndicatorTag = 1, LabelTag = 2 };

void Row::initTableViewCell(Cell cell) {
  constexpr auto fills = UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight;
  auto style = this->rowStyle();
  auto container = make<UIView>(cell->contentView()->bounds());
  container->setAutoresizingMask(fills);
  container->setBackgroundColor(style->backgroundColor());

  auto indicator = make<UIActivityIndicatorView>(style->indicatorStyle());
  indicator->setCenter({width(*container) / 2, height(*container) / 2});
  indicator->setTag(IndicatorTag);
  indicator->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                                 UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
  indicator->setHidden(true);
  container->addSubview(indicator);

  auto label = make<UILabel>(container->bounds());
  label->setTextAlignment(NSTextAlignmentCenter);
  label->setTag(LabelTag);
  label->setBackgroundColor(UIColor::clearColor());
  label->setTextColor(style->textColor());
  label->setAutoresizingMask(fills);
  container->addSubview(label);
  cell->contentView()->addSubview(container);
}

void Row::setupCell(Cell cell) {
  super::setupCell(cell);
  setFlags(QWItemViewFlagNone);
  update(cell->contentView());
  QWBindingsContext context(this);
  for (auto key : {"isFetching", "hasMore", "currentIndex"}) bindTargetAction(value(), key, this, "internalUpdate:");
}

// ---- contents

// Returns true only while items are being fetched, or fetched items aren't in the list yet.
bool Row::shouldShowSpinner(const QWFeedSource& source) const {
  auto table = parentTableView();
  return table && !table->pagingEnabled() && awaitsItems(source) && !hasNoResponse(source) &&
         (source.hasMore() || !source.isFetching());
}
String Row::textFor(const Ref<QWFeedSource>& source) const {
  auto count = items(source)->count();
  auto style = this->rowStyle();
  if (count == 1) return style->oneItemMessage();
  if (count) return format("%lu %@", count, QWLocalizedStringWithString(style->manyItemsMessage()));
  return source->hasMore() ? nullptr : style->noItemsMessage();  // no text while the list may still get items
}
// New rows push this one down. The label fades in only after that, otherwise its text would move across the new rows.
static void fadeInAtTheEnd(UILabel& label) {
  constexpr double delay = 0.3, duration = 0.2;
  label.setAlpha(0);
  UIView::animateWithDurationDelayOptionsAnimationsCompletion(
      duration, delay, 0, [&] { label.setAlpha(1); }, nullptr);
}
void Row::update(const Ref<UIView>& view) {
  auto source = as<QWFeedSource>(value());
  auto indicator = view ? as<UIActivityIndicatorView>(view->viewWithTag(IndicatorTag)) : nullptr;
  auto label = view ? as<UILabel>(view->viewWithTag(LabelTag)) : nullptr;
  if (!source || !indicator || !label) return;
  bool showsSpinner = shouldShowSpinner(*source) && width(*view) > 0 && height(*view) > 0;
  indicator->setHidden(!showsSpinner);
  showsSpinner ? indicator->startAnimating() : indicator->stopAnimating();
  bool becomesVisible = label->hidden() && !showsSpinner;
  label->setHidden(showsSpinner);
  label->setText(textFor(source));
  if (becomesVisible) fadeInAtTheEnd(*label);
}
