// Creates the screens of the settings. Each call returns a new screen.
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"

class QWFormSection;
class QWProperty;
class QWTableViewCellController;

class QVDViewControllerFactory : public NSObject {
  OBJECT(QVDViewControllerFactory, NSObject)
  using Form = Ref<QWFormTableViewController>;

  static Form viewControllerForSettings();        // for the tablet's popover
  static Form viewControllerForSettingsLogOut();  // for a member on a phone
  static Form viewControllerForSettingsLogin();   // for a guest on a phone

  // ---- lists of options. The current option has a check mark, which is updated when the setting changes.

  static Form viewControllerForMoviesQuality();
  static Form viewControllerForMoviesLanguage();
  static Form viewControllerForMoviesCaption();
  static Ref<QWFormSection> sectionForOptionsWithPropertyRecommandedValue(const Ref<QWProperty>& property,
                                                                          const Object& recommended);
  static Ref<QWTableViewCellController> cellControllerForOptionWithPropertyLabelValueRecommanded(
      const Ref<QWProperty>& property, const String& label, const Object& value, bool recommended);
  static Ref<UIView> headerViewWithText(const String& text);

  static Ref<QWViewController> viewControllerForAbout();

  // ---- the newsletter

  static Form viewControllerForNewsLetterSettings();
  static Form viewControllerForNewsLetterSubscribeConfirmation();
};

// Posted when the viewer selects the corresponding row or button of the settings.
inline constexpr char QVDLogin[] = "QVDLogin";
inline constexpr char QVDLogOut[] = "QVDLogOut";
inline constexpr char QVDLogOutiPhone[] = "QVDLogOutiPhone";
inline constexpr char kSubscribeDone[] = "kSubscribeDone";
