// Ready-made rows of menus: a title, and whatever there is besides. One with an action can be selected, and shows that.
//
//   cellControllerForMenu({.title = "Channels", .imageURL = channel->icon(), .imageSize = {40, 40}, .action = show})
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class NSURL;
class UIViewController;

struct QWMenu {
  String title = {};
  String subtitle = {};
  Ref<UIImage> image = {};   // shows until that of the address is there
  Ref<NSURL> imageURL = {};  // on the web, or of a file
  CGSize imageSize{-1, -1};  // that images are fitted into; negative for their own
  int64_t spinnerStyle = 3;  // while an image is on its way: a UIActivityIndicatorViewStyle, or 3 for none
  QWTableViewCellControllerBlock action = {};
};
Ref<QWTableViewCellController> cellControllerForMenu(const QWMenu& menu);

inline Ref<QWTableViewCellController> cellControllerWithTitleAction(const String& title,
                                                                    const QWTableViewCellControllerBlock& action) {
  return cellControllerForMenu({.title = title, .action = action});
}
inline Ref<QWTableViewCellController> cellControllerWithTitleSubtitleAction(
    const String& title, const String& subtitle, const QWTableViewCellControllerBlock& action) {
  return cellControllerForMenu({.title = title, .subtitle = subtitle, .action = action});
}

// Over the row's list, with a way back to it.
void pushFromRow(const Ref<QWTableViewCellController>& row, const Ref<UIViewController>& screen);
