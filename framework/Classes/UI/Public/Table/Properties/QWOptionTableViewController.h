// A list of options to select from. A selected option has a check mark.
//
//   auto list = make<QWOptionTableViewController>(arrayOf("en", "fr"), arrayOf("English", "French"), 0);
//   list->setSelectionBlock([](auto& list, int64_t index) { ... list->selectedIndex() ... });
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWOptionTableViewController;

class QWOptionTableViewControllerDelegate {
 public:
  virtual void optionTableViewControllerDidSelectValueAtIndex(const Ref<QWOptionTableViewController>&, int64_t) {}

 protected:
  ~QWOptionTableViewControllerDelegate() = default;
};

class QWOptionTableViewController : public QWFormTableViewController {
  OBJECT(QWOptionTableViewController, QWFormTableViewController)
  // `labels` contains the key of a localized string for each value. If it is null, the rows show the values themselves.
  void init(const Array& values, const Array& labels, int64_t selected,
            UITableViewStyle style = UITableViewStyleGrouped);
  void init(const Array& values, const Array& labels, const Array& selected, bool multiSelectionEnabled,
            UITableViewStyle style = UITableViewStyleGrouped);
  void postInit() override;
  void viewDidLoad() override;

  // ---- options. The rows are created from these properties when the view loads.

  PROPERTY(Array, values, setValues)
  PROPERTY(Array, labels, setLabels)
  PROPERTY(QWTableViewCellStyle, optionCellStyle, setOptionCellStyle)
  using OptionRow = std::function<Ref<QWTableViewCellController>(const String& label, const Object& value)>;
  PROPERTY(OptionRow, optionCellControllerCreationBlock, setOptionCellControllerCreationBlock)
  void setup();

  // ---- selection

  PROPERTY(bool, multiSelectionEnabled, setMultiSelectionEnabled)
  PROPERTY(Ref<NSMutableArray>, selectedIndexes, setSelectedIndexes)  // in the order of selection
  int64_t selectedIndex() const;                                      // the last one selected, or 0
  void showCheckMarks();                                              // call this after changing `selectedIndexes`
  void selectCell(const Ref<QWTableViewCellController>& row);

  using SelectionBlock = std::function<void(const Ref<QWOptionTableViewController>& list, int64_t index)>;
  PROPERTY(SelectionBlock, selectionBlock, setSelectionBlock)
  PROPERTY(Weak<QWOptionTableViewControllerDelegate>, optionTableDelegate, setOptionTableDelegate)

 private:
  Ref<QWTableViewCellController> newOptionRow(uint64_t index);
};
