// The base of all screens. It is styled by its sheet when it first comes, and anew when the sheet has changed.
#pragma once
#include "framework/Classes/Styles/UIViewController+QWStyle.h"

class QWViewController : public UIViewController {
  OBJECT(QWViewController, UIViewController)
  void init(const String& nibName, const Ref<NSBundle>& bundle) override;
  static Ref<QWViewController> controllerWithStylesheetFileName(Class& receiver, const String& name);

  PROPERTY(Weak<UIViewController>, containerViewController, setContainerViewController)
  PROPERTY(bool, styleApplied, setStyleApplied)

  void viewWillAppear(bool animated) override;

  void sheetsReloaded(const Object& notification);
  void toolbarChanged(const Object& notification);
  OPERATION("sheetsReloaded:", sheetsReloaded)
  OPERATION("toolbarChanged:", toolbarChanged)

 private:
  void applyOwnStyle();
  void styleNavigation();
};
