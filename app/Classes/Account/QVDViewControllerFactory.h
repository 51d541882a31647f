// Makes the screens of the settings. Each call makes a new one.
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"

class QWFormSection;
class QWProperty;
class QWTableViewCellController;

class QVDViewControllerFactory : public NSObject {
  OBJECT(QVDViewControllerFactory, NSObject)
  using Form = Ref<QWFormTableViewController>;

  static Form viewControllerForSettings();        // in the tablet's popover
  static Form viewControllerForSettingsLogOut();  // on a phone, for a member
  static Form viewControllerForSettingsLogin();   // on a phone, for a guest

  // ---- lists of options; the one that is chosen has a check mark, whoever chooses it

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

// Posted when somebody asks for it in the settings.
inline constexpr char QVDLogin[] = "QVDLogin";
inline constexpr char QVDLogOut[] = "QVDLogOut";
inline constexpr char QVDLogOutiPhone[] = "QVDLogOutiPhone";
inline constexpr char kSubscribeDone[] = "kSubscribeDone";
