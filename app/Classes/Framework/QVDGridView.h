// The grid view in each column of the application's film grids. It loads its views from the data source at the first
// layout, and sets their frames only after views were added or its size has changed.
#pragma once
#include "framework/Classes/UI/Private/QWGridView.h"

using QVDGridViewDataSource = QWGridViewDataSource;
using QVDGridViewDelegate = QWGridViewDelegate;

class QVDGridView : public QWGridView {
  OBJECT(QVDGridView, QWGridView)

 protected:
  void updateLayout() override;
};
