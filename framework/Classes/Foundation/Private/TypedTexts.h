// What somebody has typed on a screen, kept while its views are made anew.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/UIKit/Views/UIView.h"

class UITableView;

class TypedTexts {
 public:
  explicit TypedTexts(const Ref<UIView>& screen);
  void restore() const;  // and goes on where somebody was typing

 private:
  struct TableRow {  // whose views are counted together: a row of a table, or the screen itself
    Ref<UITableView> table;
    IndexPath row;
    bool operator==(const TableRow& other) const;
  };
  struct Field {
    Ref<UIView> control;
    TableRow place;
    String name, text;
    bool hasFocus;
  };
  using Fields = std::vector<Field>;
  static void collectFields(const Ref<UIView>& view, const TableRow& place, Fields& fields);
  static const Field* findField(const Field& former, const Fields& all, const Fields& now);

  Ref<UIView> screen_;
  Fields fields_;
};
