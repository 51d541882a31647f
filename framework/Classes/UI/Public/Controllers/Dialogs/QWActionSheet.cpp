#include "framework/Classes/UI/Public/Controllers/Dialogs/QWActionSheet.h"

#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Views/UIImageView.h"

IMPLEMENT(QWActionSheetAction)
IMPLEMENT(QWActionSheet)

void QWActionSheetAction::init(const String& title, const Ref<UIImage>& image, QWActionSheetImageAlignment alignment,
                               const QWDialogBlock& block) {
  setTitle(title);
  setImage(image);
  setImageAlignment(alignment);
  setActionBlock(block);
}

void QWActionSheet::postInit() {
  setCancelButtonIndex(-1);
  setDestructiveButtonIndex(-1);
  setActions(make<NSMutableArray>());
  setActionSheetStyle(UIActionSheetStyleAutomatic);
}
void QWActionSheet::dealloc() {
  NSNotificationCenter::defaultCenter()->removeObserver(this);
  if (actionSheet()) actionSheet()->setDelegate(nullptr);
  super::dealloc();
}

// ---- buttons

void QWActionSheet::addButtonWithTitleAction(const String& title, const QWDialogBlock& action) {
  addButtonWithTitleImageImageAlignmentAction(title, nullptr, QWActionSheetImageAlignmentLeft, action);
}
void QWActionSheet::addCancelButtonWithTitleAction(const String& title, const QWDialogBlock& action) {
  addCancelButtonWithTitleImageImageAlignmentAction(title, nullptr, QWActionSheetImageAlignmentLeft, action);
}
void QWActionSheet::addDestructiveButtonWithTitleAction(const String& title, const QWDialogBlock& action) {
  addDestructiveButtonWithTitleImageImageAlignmentAction(title, nullptr, QWActionSheetImageAlignmentLeft, action);
}
void QWActionSheet::addButtonWithTitleImageImageAlignmentAction(const String& title, const Ref<UIImage>& image,
                                                                Alignment alignment, const QWDialogBlock& action) {
  actions()->addObject(make<QWActionSheetAction>(title, image, alignment, action));
}
static void require(bool condition, const char* message) {
  if (!condition) throw NSException(NSInternalInconsistencyException, message);
}
void QWActionSheet::addCancelButtonWithTitleImageImageAlignmentAction(const String& title, const Ref<UIImage>& image,
                                                                      Alignment alignment,
                                                                      const QWDialogBlock& action) {
  require(cancelButtonIndex() == -1, "The cancel action is already set.");
  addButtonWithTitleImageImageAlignmentAction(title, image, alignment, action);
  setCancelButtonIndex(int64_t(actions()->count()) - 1);
}
void QWActionSheet::addDestructiveButtonWithTitleImageImageAlignmentAction(const String& title,
                                                                           const Ref<UIImage>& image,
                                                                           Alignment alignment,
                                                                           const QWDialogBlock& action) {
  require(destructiveButtonIndex() == -1, "The desctructive action is already set.");
  addButtonWithTitleImageImageAlignmentAction(title, image, alignment, action);
  setDestructiveButtonIndex(int64_t(actions()->count()) - 1);
}

// ---- showing the sheet

void QWActionSheet::setupActionSheet() {
  auto sheet = make<UIActionSheet>();
  setActionSheet(sheet);
  sheet->setDelegate(this);
  sheet->setTitle(title());
  sheet->setActionSheetStyle(actionSheetStyle());
  for (auto& each : actions()) {
    auto action = as<QWActionSheetAction>(each);
    auto index = sheet->addButtonWithTitle(action->title());
    if (action->image()) addImageToButton(action, sheet->buttonAtIndex(index));
  }
  if (cancelButtonIndex() >= 0) sheet->setCancelButtonIndex(cancelButtonIndex());
  if (destructiveButtonIndex() >= 0) sheet->setDestructiveButtonIndex(destructiveButtonIndex());
  if (!cancelOnEnterBackground() || cancelButtonIndex() == -1) return;
  auto& center = *NSNotificationCenter::defaultCenter();
  center.removeObserverNameObject(this, UIApplicationDidEnterBackgroundNotification, nullptr);  // avoids a duplicate
  center.addObserverSelectorNameObject(
      this, "applicationDidEnterBackground:", UIApplicationDidEnterBackgroundNotification, nullptr);
}
void QWActionSheet::addImageToButton(const Ref<QWActionSheetAction>& action, const Ref<UIView>& button) {
  constexpr CGFloat gap = 10;
  constexpr auto centredVertically = UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin;
  auto imageView = make<UIImageView>(action->image());
  auto size = action->image()->size(), available = button->bounds().size;
  CGFloat y = available.height / 2 - size.height / 2;
  if (action->imageAlignment() == QWActionSheetImageAlignmentLeft) {
    imageView->setAutoresizingMask(UIViewAutoresizingFlexibleRightMargin | centredVertically);
    imageView->setFrame({{gap, y}, size});
  } else if (action->imageAlignment() == QWActionSheetImageAlignmentRight) {
    imageView->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | centredVertically);
    imageView->setFrame({{available.width - gap - size.width, y}, size});
  }
  button->addSubview(imageView);
  CGFloat inset = 2 * gap + size.width;  // on both sides, so the title stays in the middle
  if (auto titledButton = as<UIButton>(button)) titledButton->setContentEdgeInsets({0, inset, 0, inset});
}

void QWActionSheet::showFromTabBar(const Ref<UITabBar>& bar) {
  setupActionSheet();
  actionSheet()->showFromTabBar(bar);
}
void QWActionSheet::showFromToolbar(const Ref<UIToolbar>& bar) {
  setupActionSheet();
  actionSheet()->showFromToolbar(bar);
}
void QWActionSheet::showInView(const Ref<UIView>& view) {
  setupActionSheet();
  actionSheet()->showInView(view);
}
void QWActionSheet::showFromBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated) {
  setupActionSheet();
  actionSheet()->showFromBarButtonItemAnimated(item, animated);
}
void QWActionSheet::showFromRectInViewAnimated(CGRect rect, const Ref<UIView>& view, bool animated) {
  setupActionSheet();
  actionSheet()->showFromRectInViewAnimated(rect, view, animated);
}

// ---- calls from the platform's action sheet

void QWActionSheet::willPresentActionSheet(const Ref<UIActionSheet>&) { selfWhileVisible_ = this; }
void QWActionSheet::actionSheetClickedButtonAtIndex(const Ref<UIActionSheet>&, int64_t index) {
  if (uint64_t(index) >= actions()->count()) return;
  if (auto block = as<QWActionSheetAction>(actions()->objectAtIndex(index))->actionBlock()) block();
}
void QWActionSheet::actionSheetDidDismissWithButtonIndex(const Ref<UIActionSheet>&, int64_t) {
  auto self = std::exchange(selfWhileVisible_, nullptr);
}
void QWActionSheet::applicationDidEnterBackground(const Object&) {
  actionSheet()->dismissWithClickedButtonIndexAnimated(cancelButtonIndex(), false);
}
