// An alert with a block for each button. It retains itself while it is visible.
//
//   auto alert = make<QWAlertView>("Log out?", "Your rentals stay.");
//   alert->addButtonWithTitleAction("Cancel", nullptr);
//   alert->addButtonWithTitleAction("Log out", [] { ... });
//   alert->show();
#pragma once
#include "platform/UIKit/Dialogs/UIAlertView.h"

using QWDialogBlock = std::function<void()>;

class QWAlertViewAction : public NSObject {
  OBJECT(QWAlertViewAction, NSObject)
  void init() override {}
  void init(const String& title, const QWDialogBlock& block) { setTitle(title), setActionBlock(block); }
  PROPERTY(String, title, setTitle)
  PROPERTY(QWDialogBlock, actionBlock, setActionBlock)
};

class QWAlertView : public NSObject, public UIAlertViewDelegate {
  OBJECT(QWAlertView, NSObject)
  void init() override { postInit(); }
  void init(const String& title, const String& message);
  virtual void postInit();
  void dealloc() override;

  PROPERTY(Ref<UIAlertView>, alertView, setAlertView)
  PROPERTY(String, title, setTitle)
  PROPERTY(String, message, setMessage)
  PROPERTY(Ref<NSMutableArray>, actions, setActions)  // one for each button
  PROPERTY(QWDialogBlock, deallocBlock, setDeallocBlock)
  void addButtonWithTitleAction(const String& title, const QWDialogBlock& action);

  void show();
  void setupAlertView();
  void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t index) override;

 private:
  Ref<QWAlertView> selfWhileVisible_;  // retains the alert while it is visible
};
