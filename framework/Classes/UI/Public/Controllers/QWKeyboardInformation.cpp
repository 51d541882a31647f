#include "framework/Classes/UI/Public/Controllers/QWKeyboardInformation.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Text/Keyboard.h"

template <class T>
static T userInfoValue(const Dictionary& userInfo, const char* key) {
  return userInfo ? unboxed<T>(userInfo->objectForKey(key)) : T();
}
CGRect QWUIKeyboardInformationBounds(const Dictionary& userInfo) {
  return userInfoValue<CGRect>(userInfo, UIKeyboardBoundsUserInfoKey);
}
double QWUIKeyboardInformationAnimationDuration(const Dictionary& userInfo) {
  return userInfoValue<double>(userInfo, UIKeyboardAnimationDurationUserInfoKey);
}
UIViewAnimationCurve QWUIKeyboardInformationAnimationCurve(const Dictionary& userInfo) {
  return UIViewAnimationCurve(userInfoValue<int64_t>(userInfo, UIKeyboardAnimationCurveUserInfoKey));
}
