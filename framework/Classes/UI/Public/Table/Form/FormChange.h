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
struct FormRow {
  Ref<QWCollectionCellController> own;  // nothing for one that is made for its object
  Object object;

  friend bool operator==(const FormRow& a, const FormRow& b) {
    return a.own == b.own && (a.own || a.object == b.object);
  }
};
struct FormPart {
  Ref<QWFormSectionBase> section;
  std::vector<FormRow> rows;

  friend bool operator==(const FormPart&, const FormPart&) = default;
};
using FormParts = std::vector<FormPart>;

struct FormChange {
  FormChange(const FormParts& before, const FormParts& now);

  std::vector<std::vector<ListPlace>> former;  // where each row of now stood; nowhere for new ones

  // In the order in which a table wants to hear of them. Rows that go or come with their section aren't named.
  std::vector<int64_t> goneSections, freshSections;
  std::vector<ListPlace> gone, fresh;
  struct Move {
    ListPlace from, to;
  };
  std::vector<Move> moved;

 private:
  std::vector<int64_t> sectionsThatStay(const FormParts& before, const FormParts& now);
};
