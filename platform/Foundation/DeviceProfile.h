// The device that the program runs as. Set before anything loads; tests replace it.
#pragma once
#include <string>
#include <vector>

struct DeviceProfile {
  static DeviceProfile tablet();
  static DeviceProfile phone();
  static DeviceProfile& current();  // a tablet until something else is assigned

  bool isTablet;
  double width, height;              // the screen held upright, in points
  double scale;                      // pixels that a point is drawn with
  double nativeWidth, nativeHeight;  // the panel held upright, in its own pixels
  int orientation;                   // 1 upright, 2 upside down, 3 and 4 sideways

  std::string machine;
  std::string model;
  std::string systemName = "Linux";
  std::string systemVersion = "8.1";
  std::string carrier = "";                     // of its mobile network; none by default
  std::vector<std::string> languages = {"en"};  // the preferred one first
  std::string locale = "en_US";                 // whose habits dates and numbers follow
  void useDesktopLanguages();                   // what its user has chosen, if anything
};
