// Preserves the text that the user has typed on a screen while its views are replaced.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/UIKit/Views/UIView.h"

class UITableView;

class TypedTexts {
 public:
  explicit TypedTexts(const Ref<UIView>& screen);
  void restore() const;  // also gives the focus back to its field

 private:
  struct TableRow {  // the table row that contains a field; empty if the field isn't in a table
    Ref<UITableView> table;
    IndexPath row;
    bool operator==(const TableRow& other) const;
  };
  struct Field {
    Ref<UIView> control;
    TableRow tableRow;
    String name, text;
    bool hasFocus;
  };
  using Fields = std::vector<Field>;
  static void collectFields(const Ref<UIView>& view, const TableRow& tableRow, Fields& fields);
  static const Field* findSuccessorOfField(const Field& previous, const Fields& all, const Fields& currentFields);

  Ref<UIView> screen_;
  Fields fields_;
};
