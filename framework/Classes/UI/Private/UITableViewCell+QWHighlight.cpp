// A finger on a row highlights what lies in it, but not its buttons: they would look pressed.
#include "platform/MapKit/MKMapView.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

static void releaseButtons(const Ref<UIView>& view) {
  if (auto button = as<UIButton>(view)) return button->setHighlighted(false);
  if (is<UITableView>(view) || is<MKMapView>(view)) return;
  auto inner = view->subviews();
  for (auto& each : inner) releaseButtons(as<UIView>(each));
}
[[maybe_unused]] static const bool hooked = exchange<UITableViewCell, &UITableViewCell::setHighlightedAnimated>(
    [](UITableViewCell& cell, auto& former, bool highlighted, bool animated) {
      former(highlighted, animated);
      if (cell.selectionStyle() == UITableViewCellSelectionStyleNone) return;
      auto inner = cell.subviews();
      for (auto& each : inner) releaseButtons(as<UIView>(each));
    });
