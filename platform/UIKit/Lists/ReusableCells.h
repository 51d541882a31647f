// Stores the cells that a list doesn't need at the moment, by reuse identifier, and creates new ones.
#pragma once
#include <functional>
#include <unordered_map>
#include <vector>

#include "platform/UIKit/Lists/ListCell.h"

class ReusableCells {
 public:
  using Factory = std::function<Ref<ListCell>()>;
  void setFactory(const String& identifier, const Factory& factory) {
    entryForIdentifier(identifier).factory = factory;
  }

  // Returns an unused cell. If there is none, creates one, or returns null if the identifier isn't registered.
  Ref<ListCell> dequeueCell(const String& identifier);
  void storeCell(const Ref<ListCell>& cell);  // a cell without an identifier is released

 private:
  struct Entry {
    Factory factory;
    std::vector<Ref<ListCell>> unused;
  };
  Entry& entryForIdentifier(const String& identifier);
  std::unordered_map<std::string, Entry> entries_;
};
