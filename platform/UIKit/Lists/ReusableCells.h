// The cells of a list that show nothing just now, by their identifiers, and how new ones are made.
#pragma once
#include <functional>
#include <unordered_map>
#include <vector>

#include "platform/UIKit/Lists/ListCell.h"

class ReusableCells {
 public:
  using Factory = std::function<Ref<ListCell>()>;
  void setFactory(const String& identifier, const Factory& maker) { entryFor(identifier).make = maker; }

  Ref<ListCell> dequeueCell(const String& identifier);  // a former one, else one of the registered kind, else nothing
  void storeCell(const Ref<ListCell>& cell);            // one without an identifier is let go

 private:
  struct Entry {
    Factory make;
    std::vector<Ref<ListCell>> waiting;
  };
  Entry& entryFor(const String& identifier);
  std::unordered_map<std::string, Entry> entries_;
};
