// The table of a list. Update blocks within one another reach the platform as one, and rows that change their size
// while the table works cost one more update for all of them, as soon as it is laid out.
#pragma once
#include "platform/UIKit/Lists/UITableView.h"

class QWTableView : public UITableView {
  OBJECT(QWTableView, UITableView)
  void init(CGRect frame) override;
  virtual void postInit() {}

  PROPERTY(int64_t, numberOfUpdates, setNumberOfUpdates)  // that are open
  void beginUpdates() override;
  void endUpdates() override;

  PROPERTY(bool, isLayouting, setIsLayouting)
  PROPERTY(bool, sizeChangedWhileReloading, setSizeChangedWhileReloading)  // an update is owed
  void layoutSubviews() override;

  // Rows measure themselves anew when there is more or less room for them.
  void setFrame(CGRect frame) override;
  void setBounds(CGRect bounds) override;

 private:
  void applyFrameChange(Passing<void()> change);
};
