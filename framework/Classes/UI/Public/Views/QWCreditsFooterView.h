// A footer that tells who has made the framework, and which versions are at work: a tap on the line shows the next one,
// a long press copies it.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Gestures/UISwipeGestureRecognizer.h"

enum QWCreditsViewStyle : int64_t { QWCreditsViewStyleLight, QWCreditsViewStyleDark };

class QWCreditsFooterView : public UIView {
  OBJECT(QWCreditsFooterView, UIView)
  void init(CGRect frame) override;  // 320 points wide, whatever the frame
  void init(QWCreditsViewStyle style);
  static Ref<QWCreditsFooterView> creditsViewWithStyle(QWCreditsViewStyle style) {
    return make<QWCreditsFooterView>(style);
  }
  ACCESSORS(QWCreditsViewStyle, style, setStyle)

  READONLY(Ref<UIImageView>, titleView)
  READONLY(Ref<UILabel>, versionLabel)
  READONLY(Ref<UIButton>, versionLabelSwitchButton)  // over the label
  READONLY(Array, versionLabels)                     // all its lines
  READONLY(int64_t, versionIndex)
  void toggleVersion(const Object& sender);
  OPERATION("toggleVersion:", toggleVersion)

  // The plate under the title has two sides. Whoever wants to see the other one adds gestures for these.
  READONLY(Ref<UIImageView>, plateView)
  READONLY(Ref<UIImageView>, plateBackView)
  READONLY(bool, displayingFrontPlate)
  void togglePlateWithDirection(uint64_t direction);  // of a swipe
  void handleLeftSwipeGesture(const Object&) { togglePlateWithDirection(UISwipeGestureRecognizerDirectionLeft); }
  OPERATION("handleLeftSwipeGesture:", handleLeftSwipeGesture)
  void handleRightSwipeGesture(const Object&) { togglePlateWithDirection(UISwipeGestureRecognizerDirectionRight); }
  OPERATION("handleRightSwipeGesture:", handleRightSwipeGesture)

  // What the lines say. Nothing: there is no such line.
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
  Ref<UIView> plateContainer_;  // holds the side that shows
  Ref<UILabel> versionLabel_;
  Ref<UIButton> versionLabelSwitchButton_;
  Array versionLabels_;
  int64_t versionIndex_ = 0;
  bool displayingFrontPlate_ = true, isFlipping_ = false;
};
