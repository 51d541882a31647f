// Settings for all layer changes between begin() and commit(): whether they are animated, and for how long.
#pragma once
#include "platform/Runtime/Runtime.h"

inline constexpr char kCATransactionDisableActions[] = "disableActions";
inline constexpr char kCATransactionAnimationDuration[] = "animationDuration";

class CATransaction {
 public:
  static void begin();  // inherits the settings of the enclosing transaction
  static void commit();
  static void flush();  // resets what was set outside of any transaction; called for each frame

  static bool disableActions();
  static void setDisableActions(bool disable);
  static double animationDuration();
  static void setAnimationDuration(double seconds);
  static Object valueForKey(Key key);
  static void setValueForKey(const Object& value, Key key);
};
