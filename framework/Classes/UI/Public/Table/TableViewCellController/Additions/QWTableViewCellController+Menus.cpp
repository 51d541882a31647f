#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Network/QWImageLoader.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

using Row = Ref<QWTableViewCellController>;

static Row newMenuRow(const QWMenu& menu) {
  auto row = make<QWTableViewCellController>();
  bool hasAction = bool(menu.action);
  row->setCellStyle(menu.subtitle ? QWTableViewCellStyleSubtitle : QWTableViewCellStyleDefault);
  row->setFlags(hasAction ? QWItemViewFlagSelectable : QWItemViewFlagNone);
  row->setText(menu.title);
  row->setDetailText(menu.subtitle);
  row->setImage(menu.image);
  row->setAccessoryType(hasAction ? UITableViewCellAccessoryDisclosureIndicator : UITableViewCellAccessoryNone);
  row->setSelectionStyle(hasAction ? UITableViewCellSelectionStyleBlue : UITableViewCellSelectionStyleNone);
  if (hasAction) row->setSelectionBlock(menu.action);
  return row;
}

// ---- loading images

static constexpr int64_t spinnerTag = 9823659235;

static void removeSpinner(const Ref<UITableViewCell>& cell) {
  auto spinner = cell ? as<UIActivityIndicatorView>(cell->contentView()->viewWithTag(spinnerTag)) : nullptr;
  if (!spinner) return;
  spinner->stopAnimating();
  spinner->removeFromSuperview();
}
static void addSpinner(const Ref<UITableViewCell>& cell, int64_t style) {
  auto spinner = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyle(style));
  auto size = cell->contentView()->bounds().size;
  spinner->setTag(spinnerTag);
  spinner->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                               UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
  spinner->setCenter({size.width / 2, size.height / 2});
  spinner->startAnimating();
  cell->contentView()->addSubview(spinner);
}

// Requests the image each time the row gets a cell, until an image has been loaded.
static void loadImageWhenShown(const Row& row, const QWMenu& menu) {
  auto loader = make<QWImageLoader>();
  auto isLoaded = std::make_shared<bool>(false);
  loader->setCompletionBlock([=, owner = Weak<QWTableViewCellController>(row), size = menu.imageSize](
                                 const Ref<QWImageLoader>& loader, const Ref<UIImage>& image, bool) {
    auto row = owner.get();
    if (!row) return;
    *isLoaded = true;
    row->setImage(imageFittedIntoSize(image, size));
    removeSpinner(row->tableViewCell());
    loader->setCompletionBlock(nullptr);
  });
  row->setSetupBlock([=, url = menu.imageURL, style = menu.spinnerStyle](auto&, auto& cell) {
    removeSpinner(cell);
    if (*isLoaded) return;
    if (style != QWMenu().spinnerStyle) addSpinner(cell, style);
    loader->loadImageWithContentOfURL(url);
  });
  row->setViewDidDisappearBlock([loader](auto&, auto&) { loader->cancel(); });
  row->setLeaveBlock([](auto&, auto& cell) { removeSpinner(cell); });
  row->setDeallocBlock([loader](auto&) {
    loader->setCompletionBlock(nullptr);
    loader->cancel();
  });
}

Row cellControllerForMenu(const QWMenu& menu) {
  auto row = newMenuRow(menu);
  row->setImage(imageFittedIntoSize(menu.image, menu.imageSize));
  if (menu.imageURL) loadImageWhenShown(row, menu);
  return row;
}

void pushFromRow(const Row& row, const Ref<UIViewController>& screen) {
  auto list = row->containerController();
  // Null while another screen opens, so a second tap does nothing.
  auto navigation = list && list->isViewDisplayed() ? list->navigationController() : nullptr;
  if (navigation && screen) navigation->pushViewControllerAnimated(screen, true);
}
