// Highlighting a table cell also highlights the views in it. This file excludes buttons, because they would look
// pressed.
#include "platform/MapKit/MKMapView.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

static void resetButtons(const Ref<UIView>& view) {
  if (auto button = as<UIButton>(view)) return button->setHighlighted(false);
  if (is<UITableView>(view) || is<MKMapView>(view)) return;
  auto subviews = view->subviews();
  for (auto& each : subviews) resetButtons(as<UIView>(each));
}
[[maybe_unused]] static const bool hooked = exchange<UITableViewCell, &UITableViewCell::setHighlightedAnimated>(
    [](UITableViewCell& cell, auto& original, bool highlighted, bool animated) {
      original(highlighted, animated);
      if (cell.selectionStyle() == UITableViewCellSelectionStyleNone) return;
      auto subviews = cell.subviews();
      for (auto& each : subviews) resetButtons(as<UIView>(each));
    });
