// The way from what a form shows to what its sections hold now.
//
//   FormChange change(shown, held);
//   if (auto before = change.former[section][row]) row = rows[before.section][before.item];
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSectionBase.h"
#include "platform/UIKit/Lists/ListPlace.h"

// One place for each row of each section that the table has. A row is known by its own controller wherever it stands,
// one that was made for an object by that very object, in its section.
struct RowSnapshot {
  Ref<QWCollectionCellController> fixedController;  // nothing for one that is made for its object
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
  FormChange(const FormSnapshot& before, const FormSnapshot& now);

  std::vector<std::vector<ListPlace>> previousPositions;  // where each row of now stood; nowhere for new ones

  // In the order in which a table wants to hear of them. Rows that go or come with their section aren't named.
  std::vector<int64_t> removedSections, insertedSections;
  std::vector<ListPlace> removedRows, insertedRows;
  struct Move {
    ListPlace from, to;
  };
  std::vector<Move> movedRows;

 private:
  std::vector<int64_t> matchSections(const FormSnapshot& before, const FormSnapshot& now);
};
