// Edits a property with a list of options. The property is either one of them, or a number whose bits stand for several
// of them. The property's attributes define the options and how their list is opened:
//
//   void languageExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
//     attributes.setValuesAndLabels(dictionaryOf({{"English", "en"}, {"French", "fr"}}));
//   }
#pragma once
#include "framework/Classes/UI/Public/Table/Properties/QWOptionTableViewController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"

enum QWOptionPresentationStyle : int32_t {
  QWOptionPresentationStylePush = 1,  // the default
  QWOptionPresentationStylePopover,   // on tablets only
  QWOptionPresentationStyleModal      // a modal screen with a Close button
};

// A value that the property can have. The label is the key of a localized string. Options are sorted by the property's
// sorting block, or by their localized labels if it has none.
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
  PROPERTY(int64_t, presentationStyle, setPresentationStyle)  // 0: the property's attributes define it
  PROPERTY(QWOptionTableViewController::OptionRow, optionCellControllerCreationBlock,
           setOptionCellControllerCreationBlock)
  PROPERTY(Ref<QWOptionTableViewController>, optionsViewController, setOptionsViewController)  // the last one opened
  PROPERTY(String, internalBindingContext, setInternalBindingContext)

  // ---- the sorted options

  void setupLabelsAndValues();
  PROPERTY(Array, values, setValues)
  PROPERTY(Array, labels, setLabels)
  bool multiSelectionEnabled() const;

  // With multiple selection, returns the selected bits. Otherwise, returns the index of the selected option, or
  // NSNotFound.
  int64_t currentValue() const;
  String labelForValue(int64_t value) const;
  Array indexesForValue(int64_t bits) const;  // of all options whose bits are set in `bits`

  void onValueChanged() override;
  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  void viewDidAppear(const Ref<UIView>& view) override;
  void setReadOnly(bool readOnly) override;
  void didSelect() override;

 private:
  void showSelectedOptions();
  void showOptions(const Ref<QWOptionTableViewController>& list);
  void applySelection(const Ref<QWOptionTableViewController>& list, int64_t index);
};
