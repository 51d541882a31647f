// Edits a date: in a popover on a tablet, on a phone in a sheet at the foot of its screen, which goes on to serve the
// next row of the same kind.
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

  PROPERTY(Ref<QWCallback>, onBeginEditingCallback, setOnBeginEditingCallback)  // gets the screen with the wheels
  PROPERTY(Ref<QWCallback>, onEndEditingCallback, setOnEndEditingCallback)      // gets the row, once for each beginning
  PROPERTY(bool, enableAccessoryView, setEnableAccessoryView)                   // the wheels have a bar of their own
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

  virtual void onBeginEditingUsingViewController(const Ref<QWNSDateViewController>& wheels);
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
  Weak<QWSheetController> sheet_;      // while it serves this row
  Weak<QWPopoverController> popover_;  // the last one
};
