// Edits a date with a picker, in a popover on a tablet and in a sheet at the bottom of the screen on a phone. If the
// user selects another date row with the same kind of picker, the sheet stays open and edits that row's date.
#pragma once
#include "framework/Classes/Foundation/Public/QWCallback.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSDateViewController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"

class QWPopoverController;

class QWNSDatePropertyCellController : public QWPropertyTableViewCellController,
                                       public QWSheetControllerDelegate,
                                       public QWNSDateViewControllerDelegate {
  OBJECT(QWNSDatePropertyCellController, QWPropertyTableViewCellController)
  void postInit() override;
  void dealloc() override;

  PROPERTY(Ref<QWCallback>, onBeginEditingCallback, setOnBeginEditingCallback)  // receives the QWNSDateViewController
  PROPERTY(Ref<QWCallback>, onEndEditingCallback, setOnEndEditingCallback)      // receives the row
  PROPERTY(bool, enableAccessoryView, setEnableAccessoryView)  // shows a navigation bar above the picker
  PROPERTY(QWDatePickerMode, datePickerMode, setDatePickerMode)
  void datePickerModeExtendedAttributes(QWPropertyExtendedAttributes& attributes) { datePickerModes(attributes); }
  OPERATION("datePickerModeExtendedAttributes:", datePickerModeExtendedAttributes)

  void setValue(Object value) override;
  void setReadOnly(bool readOnly) override;
  void updateFlags();
  void onValueChanged() override;
  void setupCell(Cell cell) override;
  void setView(Ref<UIView> view) override;
  void setContainerController(Ref<QWCollectionViewController> container) override;
  void didSelectRow() override { becomeFirstResponder(); }

  bool hasResponder() override { return isEditable(); }
  Ref<UIView> nextResponder(const Ref<UIView>& after) override;
  bool becomeFirstResponder() override;
  void resignFirstResponder() override;
  bool showsEditor() const override { return isEditing_; }

  virtual void onBeginEditingUsingViewController(const Ref<QWNSDateViewController>& dateController);
  virtual void onEndEditing();

  void sheetControllerWillShowSheet(Sheet) override { scrollToRowAfterDelay(0); }
  void sheetControllerWillDismissSheet(Sheet) override { onEndEditing(); }
  void dateControllerDidSetValue(Controller, const Ref<NSDate>& date) override { setValueInObjectProperty(date); }
  void dateControllerDelegateChanged(Controller, const Ref<QWNSDateViewControllerDelegate>& next) override;

 protected:
  void endEditing() override;

 private:
  String pickerTitle() const;
  void showDate();
  Ref<QWNSDateViewController> newDateController(const String& title);
  void openPopover();
  void openSheet();

  bool isEditing_ = false;
  Weak<QWSheetController> sheet_;      // the open sheet that edits this row's date
  Weak<QWPopoverController> popover_;  // the last one opened
};
