// The cells of a list that show nothing just now, by their identifiers, and how new ones are made.
#pragma once
#include <functional>
#include <unordered_map>
#include <vector>

#include "platform/UIKit/Lists/ListCell.h"

class ReusableCells {
 public:
  using Maker = std::function<Ref<ListCell>()>;
  void setMaker(const String& identifier, const Maker& maker) { kindOf(identifier).make = maker; }

  Ref<ListCell> take(const String& identifier);  // a former one, else one of the registered kind, else nothing
  void put(const Ref<ListCell>& cell);           // one without an identifier is let go

 private:
  struct Kind {
    Maker make;
    std::vector<Ref<ListCell>> waiting;
  };
  Kind& kindOf(const String& identifier);
  std::unordered_map<std::string, Kind> kinds_;
};
