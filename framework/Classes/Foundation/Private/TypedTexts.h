// What somebody has typed on a screen, kept while its views are made anew.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/UIKit/Views/UIView.h"

class UITableView;

class TypedTexts {
 public:
  explicit TypedTexts(const Ref<UIView>& screen);
  void giveBack() const;  // and goes on where somebody was typing

 private:
  struct Place {  // whose views are counted together: a row of a table, or the screen itself
    Ref<UITableView> table;
    IndexPath row;
    bool operator==(const Place& other) const;
  };
  struct Field {
    Ref<UIView> control;
    Place place;
    String name, text;
    bool isTypedIn;
  };
  using Fields = std::vector<Field>;
  static void collect(const Ref<UIView>& view, const Place& place, Fields& fields);
  static const Field* find(const Field& former, const Fields& all, const Fields& now);

  Ref<UIView> screen_;
  Fields fields_;
};
