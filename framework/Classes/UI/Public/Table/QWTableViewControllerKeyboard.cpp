// Makes the bottom inset of a table larger while the keyboard or a bottom sheet covers its lower part.
#include <algorithm>

#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Views/UIWindow.h"

void QWTableViewController::setObservingKeyboardAndSheets(bool isObserving) {
  static constexpr std::pair<const char*, const char*> notifications[] = {
      {UIKeyboardWillShowNotification, "keyboardWillShow:"},
      {UIKeyboardWillHideNotification, "keyboardWillHide:"},
      {QWSheetWillShowNotification, "sheetWillShow:"},
      {QWSheetWillHideNotification, "sheetWillHide:"}};
  auto& center = *NSNotificationCenter::defaultCenter();
  for (auto [name, operation] : notifications) {
    center.removeObserverNameObject(this, name, nullptr);
    if (isObserving) center.addObserverSelectorNameObject(this, operation, name, nullptr);
  }
  if (!isObserving) covers_.clear();
}

// Returns the height of the part of the table that the keyboard or a sheet covers. It is calculated each time, because
// the table may have moved or changed its size.
CGFloat QWTableViewController::keyboardInsets() const {
  auto container = tableViewContainer();
  auto window = container ? container->window() : nullptr;
  if (covers_.empty() || !window || !resizeOnKeyboardNotification() || orientation() == 1) return 0;
  auto covered = window->convertRectToView(covers_.front().second, container);
  return std::clamp(height(*container) - covered.origin.y, 0.0, height(*container));
}

template <class T>
static T userInfoValue(const Ref<NSNotification>& notification, const char* key) {
  auto value = notification->userInfo() ? notification->userInfo()->objectForKey(key) : Object();
  return value ? unboxed<T>(value) : T();
}
void QWTableViewController::keyboardWillShow(const Ref<NSNotification>& notification) {
  addCover(Keyboard, userInfoValue<CGRect>(notification, UIKeyboardFrameEndUserInfoKey), notification);
}
void QWTableViewController::keyboardWillHide(const Ref<NSNotification>& notification) {
  removeCover(Keyboard, notification);
}
void QWTableViewController::sheetWillShow(const Ref<NSNotification>& notification) {
  addCover(Sheet, userInfoValue<CGRect>(notification, QWSheetFrameEndUserInfoKey), notification);
}
void QWTableViewController::sheetWillHide(const Ref<NSNotification>& notification) { removeCover(Sheet, notification); }

static auto findCover(auto& covers, auto cover) {
  return std::find_if(covers.begin(), covers.end(), [=](auto& each) { return each.first == cover; });
}
static double durationOf(const Ref<NSNotification>& notification, bool isKeyboard) {
  return isKeyboard ? userInfoValue<double>(notification, UIKeyboardAnimationDurationUserInfoKey)
                    : userInfoValue<float>(notification, QWSheetAnimationDurationUserInfoKey);
}
static int64_t curveOf(const Ref<NSNotification>& notification, bool isKeyboard) {
  return userInfoValue<int64_t>(notification,
                                isKeyboard ? UIKeyboardAnimationCurveUserInfoKey : QWSheetAnimationCurveUserInfoKey);
}
void QWTableViewController::addCover(Cover cover, CGRect frame, const Ref<NSNotification>& notification) {
  if (auto entry = findCover(covers_, cover); entry != covers_.end())
    entry->second = frame;
  else
    covers_.emplace_back(cover, frame);
  animateInsets(durationOf(notification, cover == Keyboard), curveOf(notification, cover == Keyboard));
}
void QWTableViewController::removeCover(Cover cover, const Ref<NSNotification>& notification) {
  auto entry = findCover(covers_, cover);
  if (entry != covers_.end()) covers_.erase(entry);
  bool keyboardReplacesSheet = userInfoValue<bool>(notification, QWSheetKeyboardWillShowInfoKey);
  if (keyboardReplacesSheet && covers_.empty()) return;  // the keyboard will set the inset
  animateInsets(durationOf(notification, cover == Keyboard), curveOf(notification, cover == Keyboard));
}
void QWTableViewController::animateInsets(double duration, int64_t curve) {
  if (!resizeOnKeyboardNotification() || orientation() == 1) return;
  UIView::animateWithDurationDelayOptionsAnimationsCompletion(
      duration, 0, uint64_t(curve) << 16, [&] { sizeToFit(); }, nullptr);
}
