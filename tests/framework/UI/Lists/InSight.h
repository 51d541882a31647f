// Remembers which items of a list were told that they have come into sight, and not yet that they have left it.
#pragma once
#include <iterator>
#include <set>
#include <sstream>

#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"

inline std::string inOrder(const std::string& names) {
  std::istringstream all(names);
  std::string ordered;
  for (auto& name : std::multiset<std::string>(std::istream_iterator<std::string>(all), {})) ordered += name + " ";
  return ordered;
}

class InSight {
 public:
  void watch(const Ref<QWCollectionCellController>& item, const String& name) {
    item->setViewDidAppearCallback(note("+", 1, name->utf8()));
    item->setViewDidDisappearCallback(note("-", -1, name->utf8()));
  }
  // Their names in order, one more time for each time too many.
  std::string now() const {
    std::string names;
    for (auto& [name, times] : times_)
      for (int i = 0; i < std::abs(times); ++i) names += (times < 0 ? "-" : "") + name + " ";
    return names;
  }
  std::string told() { return std::exchange(told_, ""); }

 private:
  Ref<QWCallback> note(const char* what, int by, const std::string& name) {
    return QWCallback::callbackWithBlock([=, this](auto&) {
      told_ += what + name + " ";
      times_[name] += by;
      return Object();
    });
  }
  std::map<std::string, int> times_;
  std::string told_;
};
