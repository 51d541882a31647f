// Edits a property that takes one of some values, or several of them as bits of a number. The property's attributes
// tell which, and how the list of them is shown:
//
//   void languageExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
//     attributes.setValuesAndLabels(dictionaryOf({{"English", "en"}, {"French", "fr"}}));
//   }
#pragma once
#include "framework/Classes/UI/Public/Table/Properties/QWOptionTableViewController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"

enum QWOptionPresentationStyle : int32_t {
  QWOptionPresentationStylePush = 1,  // as any other number
  QWOptionPresentationStylePopover,   // on a tablet
  QWOptionPresentationStyleModal      // as a sheet with a button that closes it
};

// What a property is offered, in the order of its sorting block, or else of the labels in the present language. A label
// is the key of a localized text.
struct QWOption {
  String label;
  Object value;
};
std::vector<QWOption> optionsOfProperty(const Ref<QWProperty>& property);

class QWOptionPropertyCellController : public QWPropertyTableViewCellController {
  OBJECT(QWOptionPropertyCellController, QWPropertyTableViewCellController)
  void postInit() override;
  void dealloc() override;

  PROPERTY(QWTableViewCellStyle, optionCellStyle, setOptionCellStyle)
  PROPERTY(int64_t, presentationStyle, setPresentationStyle)  // 0 leaves it to the property
  PROPERTY(QWOptionTableViewController::OptionRow, optionCellControllerCreationBlock,
           setOptionCellControllerCreationBlock)  // the property's, at each refresh
  PROPERTY(Ref<QWOptionTableViewController>, optionsViewController, setOptionsViewController)  // the last one opened
  PROPERTY(String, internalBindingContext, setInternalBindingContext)

  // ---- the options, in the order of their labels in the present language

  void setupLabelsAndValues();
  PROPERTY(Array, values, setValues)
  PROPERTY(Array, labels, setLabels)
  bool multiSelectionEnabled() const;

  // The bits that are set, or the place of the value among the others, NSNotFound when it is none of them.
  int64_t currentValue() const;
  String labelForValue(int64_t value) const;
  Array indexesForValue(int64_t bits) const;  // of the options whose bits are all set

  void onValueChanged() override;
  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  void viewDidAppear(const Ref<UIView>& view) override;
  void setReadOnly(bool readOnly) override;
  void didSelect() override;

 private:
  void showValue();
  void showOptions(const Ref<QWOptionTableViewController>& list);
  void applySelection(const Ref<QWOptionTableViewController>& list, int64_t index);
};
