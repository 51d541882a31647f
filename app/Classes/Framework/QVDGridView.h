// The application's grid. It fills itself from its data source when it is first laid out, and puts its cells into their
// places only when some have come or its size has changed.
#pragma once
#include "framework/Classes/UI/Private/QWGridView.h"

using QVDGridViewDataSource = QWGridViewDataSource;
using QVDGridViewDelegate = QWGridViewDelegate;

class QVDGridView : public QWGridView {
  OBJECT(QVDGridView, QWGridView)

 protected:
  void updateLayout() override;
};
