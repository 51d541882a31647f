// The table view of a QWTableViewController. If update blocks are nested, only the outermost one updates the table. Row
// sizes that change during a layout are applied by a single update right after it.
#pragma once
#include "platform/UIKit/Lists/UITableView.h"

class QWTableView : public UITableView {
  OBJECT(QWTableView, UITableView)
  void init(CGRect frame) override;
  virtual void postInit() {}

  PROPERTY(int64_t, numberOfUpdates, setNumberOfUpdates)  // nesting depth of update blocks
  void beginUpdates() override;
  void endUpdates() override;

  PROPERTY(bool, isLayouting, setIsLayouting)
  PROPERTY(bool, sizeChangedWhileReloading, setSizeChangedWhileReloading)  // the next layout ends with an update
  void layoutSubviews() override;

  // A change of the width invalidates the sizes of all rows.
  void setFrame(CGRect frame) override;
  void setBounds(CGRect bounds) override;

 private:
  void changeFrameAndInvalidateSizes(FunctionRef<void()> change);
};
