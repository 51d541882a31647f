// Base class for the rows of lists on a phone. The view of a row comes from the style sheet and fills the cell. A tap
// opens the record that the row shows.
#pragma once
#include "app/Classes/Framework/QWTableViewCellController+QVD.h"

class QVDiPhoneViewCellController : public QWTableViewCellController {
  OBJECT(QVDiPhoneViewCellController, QWTableViewCellController)
  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;

 protected:
  struct RowView {
    const char* view;  // name in the style sheet
    const Class& kind;
    UIEdgeInsets insets;
  };
  virtual RowView rowView() const { return {"", UIView::theClass(), {}}; }
  virtual void updateView(const Ref<UIView>&) {}
};

class QVDiPhoneMovieViewCellController : public QVDiPhoneViewCellController {
  OBJECT(QVDiPhoneMovieViewCellController, QVDiPhoneViewCellController)
  void didSelectRow() override;

 protected:
  RowView rowView() const override;
  void updateView(const Ref<UIView>& view) override;
};

// Shows a channel or a partner.
class QVDiPhoneChannelViewCellController : public QVDiPhoneViewCellController {
  OBJECT(QVDiPhoneChannelViewCellController, QVDiPhoneViewCellController)
  void didSelectRow() override;

 protected:
  RowView rowView() const override;
  void updateView(const Ref<UIView>& view) override;
};
