// A list of options to choose from, each with a check mark while it is chosen.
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
  // Labels are keys of localized texts, one for each value. Without any, the values stand for themselves.
  void init(const Array& values, const Array& labels, int64_t selected,
            UITableViewStyle style = UITableViewStyleGrouped);
  void init(const Array& values, const Array& labels, const Array& selected, bool multiSelectionEnabled,
            UITableViewStyle style = UITableViewStyleGrouped);
  void postInit() override;
  void viewDidLoad() override;

  // ---- what the rows are made of, when the view loads

  PROPERTY(Array, values, setValues)
  PROPERTY(Array, labels, setLabels)
  PROPERTY(QWTableViewCellStyle, optionCellStyle, setOptionCellStyle)
  using OptionRow = std::function<Ref<QWTableViewCellController>(const String& label, const Object& value)>;
  PROPERTY(OptionRow, optionCellControllerCreationBlock, setOptionCellControllerCreationBlock)
  void setup();

  // ---- what is chosen

  PROPERTY(bool, multiSelectionEnabled, setMultiSelectionEnabled)
  PROPERTY(Ref<NSMutableArray>, selectedIndexes, setSelectedIndexes)  // in the order in which they were chosen
  int64_t selectedIndex() const;                                      // the last one, or 0
  void showCheckMarks();                                              // with check marks, after another one was set
  void selectCell(const Ref<QWTableViewCellController>& row);

  using SelectionBlock = std::function<void(const Ref<QWOptionTableViewController>& list, int64_t index)>;
  PROPERTY(SelectionBlock, selectionBlock, setSelectionBlock)
  PROPERTY(Weak<QWOptionTableViewControllerDelegate>, optionTableDelegate, setOptionTableDelegate)

 private:
  Ref<QWTableViewCellController> newOptionRow(uint64_t index);
};
