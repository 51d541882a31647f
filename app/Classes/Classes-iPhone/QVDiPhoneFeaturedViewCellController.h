// A film of the phone's first screen: it fills a page.
#pragma once
#include "app/Classes/Framework/QWTableViewCellController+QVD.h"

class QVDFilmView;

class QVDiPhoneFeaturedViewCellController : public QWTableViewCellController {
  OBJECT(QVDiPhoneFeaturedViewCellController, QWTableViewCellController)
  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  void didSelectRow() override;
};
