// Shows a featured film on a phone. The row is as large as a page.
#pragma once
#include "app/Classes/Classes-iPhone/QVDiPhoneViewCellController.h"

class QVDiPhoneFeaturedViewCellController : public QVDiPhoneMovieViewCellController {
  OBJECT(QVDiPhoneFeaturedViewCellController, QVDiPhoneMovieViewCellController)
  void initTableViewCell(Cell cell) override;

 protected:
  RowView rowView() const override;
  void updateView(const Ref<UIView>& view) override;
};
