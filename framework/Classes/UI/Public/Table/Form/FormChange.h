// The difference between the rows that a form's table shows and the rows that its sections contain now.
//
//   FormChange change(shown, current);
//   if (auto previous = change.previousPositions[section][row]) ...  // the row isn't new
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSectionBase.h"
#include "platform/UIKit/Lists/ItemIndex.h"

// Identifies a row. A row with a fixed controller is recognised anywhere in the form. A row that was created for an
// object is recognised by that object, but only in the same section.
struct RowSnapshot {
  Ref<QWCollectionCellController> fixedController;  // null for a row that was created for `object`
  Object object;

  friend bool operator==(const RowSnapshot& a, const RowSnapshot& b) {
    return a.fixedController == b.fixedController && (a.fixedController || a.object == b.object);
  }
};
struct SectionSnapshot {
  Ref<QWFormSectionBase> section;
  std::vector<RowSnapshot> rows;

  friend bool operator==(const SectionSnapshot&, const SectionSnapshot&) = default;
};
using FormSnapshot = std::vector<SectionSnapshot>;

struct FormChange {
  FormChange(const FormSnapshot& before, const FormSnapshot& current);

  std::vector<std::vector<ItemIndex>> previousPositions;  // for each row of `current`; empty if the row is new

  // The changes to report to the table. Rows that appear or disappear together with their section aren't listed.
  std::vector<int64_t> removedSections, insertedSections;
  std::vector<ItemIndex> removedRows, insertedRows;
  struct Move {
    ItemIndex from, to;
  };
  std::vector<Move> movedRows;

 private:
  std::vector<int64_t> matchSections(const FormSnapshot& before, const FormSnapshot& current);
};
