// Creates menu rows with a title and optional details. A row with an action is selectable and has a disclosure
// indicator.
//
//   cellControllerForMenu({.title = "Channels", .imageURL = channel->icon(), .imageSize = {40, 40}, .action = show})
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class NSURL;
class UIViewController;

struct QWMenu {
  String title = {};
  String subtitle = {};
  Ref<UIImage> image = {};   // shown until the image of `imageURL` is loaded
  Ref<NSURL> imageURL = {};  // a web address or a file
  CGSize imageSize{-1, -1};  // images are scaled to fit; if negative, they keep their own size
  int64_t spinnerStyle = 3;  // while the image is loading: a UIActivityIndicatorViewStyle, or 3 for none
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

// Pushes `screen` onto the navigation controller of the row's list, if the list is displayed.
void pushFromRow(const Ref<QWTableViewCellController>& row, const Ref<UIViewController>& screen);
