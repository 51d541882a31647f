#include "framework/Classes/UI/Public/Controllers/QWKeyboardInformation.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Text/Keyboard.h"

template <class T>
static T told(const Dictionary& userInfo, const char* key) {
  return userInfo ? unboxed<T>(userInfo->objectForKey(key)) : T();
}
CGRect QWUIKeyboardInformationBounds(const Dictionary& userInfo) {
  return told<CGRect>(userInfo, UIKeyboardBoundsUserInfoKey);
}
double QWUIKeyboardInformationAnimationDuration(const Dictionary& userInfo) {
  return told<double>(userInfo, UIKeyboardAnimationDurationUserInfoKey);
}
UIViewAnimationCurve QWUIKeyboardInformationAnimationCurve(const Dictionary& userInfo) {
  return UIViewAnimationCurve(told<int64_t>(userInfo, UIKeyboardAnimationCurveUserInfoKey));
}
