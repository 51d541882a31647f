// How changes of layers show that are made between begin and commit: whether they are animated, and for how long.
#pragma once
#include "platform/Runtime/Runtime.h"

inline constexpr char kCATransactionDisableActions[] = "disableActions";
inline constexpr char kCATransactionAnimationDuration[] = "animationDuration";

class CATransaction {
 public:
  static void begin();  // what isn't set is the outer one's
  static void commit();
  static void flush();  // forgets what was set outside of both; each frame does it

  static bool disableActions();
  static void setDisableActions(bool disable);
  static double animationDuration();
  static void setAnimationDuration(double seconds);
  static Object valueForKey(Key key);
  static void setValueForKey(const Object& value, Key key);
};
