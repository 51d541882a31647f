// A film of the phone's first screen: it fills a page.
#pragma once
#include "app/Classes/Classes-iPhone/QVDiPhoneViewCellController.h"

class QVDiPhoneFeaturedViewCellController : public QVDiPhoneMovieViewCellController {
  OBJECT(QVDiPhoneFeaturedViewCellController, QVDiPhoneMovieViewCellController)
  void initTableViewCell(Cell cell) override;

 protected:
  RowView rowView() const override;
  void updateView(const Ref<UIView>& view) override;
};
