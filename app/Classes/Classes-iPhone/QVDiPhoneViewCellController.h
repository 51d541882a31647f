// The rows of the phone's lists. Each is a view of the sheet, which fills its cell and shows what the row stands for; a
// tap opens that.
#pragma once
#include "app/Classes/Framework/QWTableViewCellController+QVD.h"

class QVDiPhoneViewCellController : public QWTableViewCellController {
  OBJECT(QVDiPhoneViewCellController, QWTableViewCellController)
  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;

 protected:
  struct RowView {
    const char* view;  // in the sheet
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

// Of a channel or a partner.
class QVDiPhoneChannelViewCellController : public QVDiPhoneViewCellController {
  OBJECT(QVDiPhoneChannelViewCellController, QVDiPhoneViewCellController)
  void didSelectRow() override;

 protected:
  RowView rowView() const override;
  void updateView(const Ref<UIView>& view) override;
};
