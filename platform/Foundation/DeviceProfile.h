// The device that the program simulates. It must be set before anything else is loaded. Tests replace it.
#pragma once
#include <string>
#include <vector>

struct DeviceProfile {
  static DeviceProfile tablet();
  static DeviceProfile phone();
  static DeviceProfile& current();  // a tablet unless another profile is assigned

  bool isTablet;
  double width, height;              // of the screen in portrait orientation, in points
  double scale;                      // pixels per point
  double nativeWidth, nativeHeight;  // of the panel in portrait orientation, in its own pixels
  int orientation;                   // 1 portrait, 2 upside down, 3 and 4 landscape

  std::string machine;
  std::string model;
  std::string systemName = "Linux";
  std::string systemVersion = "8.1";
  std::string carrier = "";                     // the mobile network's name, empty without one
  std::vector<std::string> languages = {"en"};  // in the order of preference
  std::string locale = "en_US";                 // determines the format of dates and numbers
  // Reads LANG, LANGUAGE and related variables. Keeps the defaults if they don't name a locale.
  void useDesktopLanguages();
};
