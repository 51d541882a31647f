// A footer that shows who made the framework, and one line with a version, first that of the application. A tap on this
// line replaces it by the next one, such as the version of a framework. A long press copies it.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Gestures/UISwipeGestureRecognizer.h"

enum QWCreditsViewStyle : int64_t { QWCreditsViewStyleLight, QWCreditsViewStyleDark };

class QWCreditsFooterView : public UIView {
  OBJECT(QWCreditsFooterView, UIView)
  void init(CGRect frame) override;  // ignores `frame`: the footer starts 320 points wide, as high as its content
  void init(QWCreditsViewStyle style);
  static Ref<QWCreditsFooterView> creditsViewWithStyle(QWCreditsViewStyle style) {
    return make<QWCreditsFooterView>(style);
  }
  ACCESSORS(QWCreditsViewStyle, style, setStyle)

  READONLY(Ref<UIImageView>, titleView)
  READONLY(Ref<UILabel>, versionLabel)
  READONLY(Ref<UIButton>, versionLabelSwitchButton)  // covers the label
  READONLY(Array, versionLabels)                     // all lines that the label can show
  READONLY(int64_t, versionIndex)
  void toggleVersion(const Object& sender);
  OPERATION("toggleVersion:", toggleVersion)

  // The plate below the title has a front and a back. To let users turn it, add gesture recognizers that call these
  // functions.
  READONLY(Ref<UIImageView>, plateView)
  READONLY(Ref<UIImageView>, plateBackView)
  READONLY(bool, displayingFrontPlate)
  void togglePlateWithDirection(uint64_t direction);  // the direction of the swipe
  void handleLeftSwipeGesture(const Object&) { togglePlateWithDirection(UISwipeGestureRecognizerDirectionLeft); }
  OPERATION("handleLeftSwipeGesture:", handleLeftSwipeGesture)
  void handleRightSwipeGesture(const Object&) { togglePlateWithDirection(UISwipeGestureRecognizerDirectionRight); }
  OPERATION("handleRightSwipeGesture:", handleRightSwipeGesture)

  // Return the texts for the version lines. A line whose text is null is left out.
  static String frameworkVersion(const String& name);
  static String ferncastUserId();
  static String vendorId();
  static String advertisingId();

 private:
  void createViews();
  void layOutViews();
  void updateImagesAndColors();

  QWCreditsViewStyle style_ = QWCreditsViewStyleLight;
  Ref<UIImageView> titleView_, plateView_, plateBackView_;
  Ref<UIView> plateContainer_;  // contains the visible side of the plate
  Ref<UILabel> versionLabel_;
  Ref<UIButton> versionLabelSwitchButton_;
  Array versionLabels_;
  int64_t versionIndex_ = 0;
  bool displayingFrontPlate_ = true, isFlipping_ = false;
};
