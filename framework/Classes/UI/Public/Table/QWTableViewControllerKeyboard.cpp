// Room for what covers the lower part of a table: the keyboard, and sheets that stand in for it.
#include <algorithm>

#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Views/UIWindow.h"

void QWTableViewController::setObservingCovers(bool listens) {
  static constexpr std::pair<const char*, const char*> notices[] = {
      {UIKeyboardWillShowNotification, "keyboardWillShow:"},
      {UIKeyboardWillHideNotification, "keyboardWillHide:"},
      {QWSheetWillShowNotification, "sheetWillShow:"},
      {QWSheetWillHideNotification, "sheetWillHide:"}};
  auto& center = *NSNotificationCenter::defaultCenter();
  for (auto [name, operation] : notices) {
    center.removeObserverNameObject(this, name, nullptr);
    if (listens) center.addObserverSelectorNameObject(this, operation, name, nullptr);
  }
  if (!listens) covers_.clear();
}

// Measured anew at each layout: the table may have another size, or lie elsewhere.
CGFloat QWTableViewController::keyboardInsets() const {
  auto container = tableViewContainer();
  auto window = container ? container->window() : nullptr;
  if (covers_.empty() || !window || !resizeOnKeyboardNotification() || orientation() == 1) return 0;
  auto covered = window->convertRectToView(covers_.front().second, container);
  return std::clamp(height(*container) - covered.origin.y, 0.0, height(*container));
}

template <class T>
static T told(const Ref<NSNotification>& notification, const char* key) {
  auto value = notification->userInfo() ? notification->userInfo()->objectForKey(key) : Object();
  return value ? unboxed<T>(value) : T();
}
void QWTableViewController::keyboardWillShow(const Ref<NSNotification>& notification) {
  addCover(Keyboard, told<CGRect>(notification, UIKeyboardFrameEndUserInfoKey), notification);
}
void QWTableViewController::keyboardWillHide(const Ref<NSNotification>& notification) {
  removeCover(Keyboard, notification);
}
void QWTableViewController::sheetWillShow(const Ref<NSNotification>& notification) {
  addCover(Sheet, told<CGRect>(notification, QWSheetFrameEndUserInfoKey), notification);
}
void QWTableViewController::sheetWillHide(const Ref<NSNotification>& notification) { removeCover(Sheet, notification); }

static auto coverOf(auto& covers, auto what) {
  return std::find_if(covers.begin(), covers.end(), [=](auto& each) { return each.first == what; });
}
static double durationOf(const Ref<NSNotification>& notification, bool isKeyboard) {
  return isKeyboard ? told<double>(notification, UIKeyboardAnimationDurationUserInfoKey)
                    : told<float>(notification, QWSheetAnimationDurationUserInfoKey);
}
static int64_t curveOf(const Ref<NSNotification>& notification, bool isKeyboard) {
  return told<int64_t>(notification,
                       isKeyboard ? UIKeyboardAnimationCurveUserInfoKey : QWSheetAnimationCurveUserInfoKey);
}
void QWTableViewController::addCover(Cover what, CGRect frame, const Ref<NSNotification>& notification) {
  if (auto known = coverOf(covers_, what); known != covers_.end())
    known->second = frame;
  else
    covers_.emplace_back(what, frame);
  animateInsets(durationOf(notification, what == Keyboard), curveOf(notification, what == Keyboard));
}
void QWTableViewController::removeCover(Cover what, const Ref<NSNotification>& notification) {
  auto known = coverOf(covers_, what);
  if (known != covers_.end()) covers_.erase(known);
  bool keyboardComes = told<bool>(notification, QWSheetKeyboardWillShowInfoKey);
  if (keyboardComes && covers_.empty()) return;  // it makes its own room
  animateInsets(durationOf(notification, what == Keyboard), curveOf(notification, what == Keyboard));
}
void QWTableViewController::animateInsets(double duration, int64_t curve) {
  if (!resizeOnKeyboardNotification() || orientation() == 1) return;
  UIView::animateWithDurationDelayOptionsAnimationsCompletion(
      duration, 0, uint64_t(curve) << 16, [&] { sizeToFit(); }, nullptr);
}
