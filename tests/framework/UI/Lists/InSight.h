// Tracks which items of a list were notified that they appeared, but not yet that they disappeared.
#pragma once
#include <cmath>
#include <iterator>
#include <map>
#include <set>
#include <sstream>

#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"

inline std::string sorted(const std::string& names) {
  std::istringstream all(names);
  std::string ordered;
  for (auto& name : std::multiset<std::string>(std::istream_iterator<std::string>(all), {})) ordered += name + " ";
  return ordered;
}

class InSight {
 public:
  void watch(const Ref<QWCollectionCellController>& item, const String& name) {
    item->setViewDidAppearCallback(callback("+", 1, name->utf8()));
    item->setViewDidDisappearCallback(callback("-", -1, name->utf8()));
  }
  // Returns the names in alphabetical order. A name is repeated if its item was notified more than once.
  std::string names() const {
    std::string names;
    for (auto& [name, times] : times_)
      for (int i = 0; i < std::abs(times); ++i) names += (times < 0 ? "-" : "") + name + " ";
    return names;
  }
  std::string takeEvents() { return std::exchange(events_, ""); }

 private:
  Ref<QWCallback> callback(const char* sign, int change, const std::string& name) {
    return QWCallback::callbackWithBlock([=, this](auto&) {
      events_ += sign + name + " ";
      times_[name] += change;
      return Object();
    });
  }
  std::map<std::string, int> times_;
  std::string events_;
};
