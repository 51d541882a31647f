// Tracks which items of a list were notified that they appeared, but not yet that they disappeared.
#pragma once
#include <cmath>
#include <iterator>
#include <map>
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
  // Returns the items' names in order. A name is repeated if its item was notified more than once.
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
