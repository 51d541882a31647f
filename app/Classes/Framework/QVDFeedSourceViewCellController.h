// The last row of a table that lists a feed. It shows a spinner while more items are loading, otherwise the number of
// items.
#pragma once
#include "app/Classes/Framework/QWTableViewCellController+QVD.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

class QWFeedSource;

class QVDFeedSourceViewCellControllerStyle : public QWObject {
  OBJECT(QVDFeedSourceViewCellControllerStyle, QWObject)
  static Ref<QVDFeedSourceViewCellControllerStyle> defaultStyle();
  PROPERTY(String, noItemsMessage, setNoItemsMessage, Copy)
  PROPERTY(String, oneItemMessage, setOneItemMessage, Copy)
  PROPERTY(String, manyItemsMessage, setManyItemsMessage, Copy)  // localized and shown after the number
  PROPERTY(Ref<UIColor>, backgroundColor, setBackgroundColor)
  PROPERTY(Ref<UIColor>, textColor, setTextColor)
  PROPERTY(UIActivityIndicatorViewStyle, indicatorStyle, setIndicatorStyle)
};

class QVDFeedSourceViewCellController : public QWTableViewCellController {
  OBJECT(QVDFeedSourceViewCellController, QWTableViewCellController)
  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  void update(const Ref<UIView>& view);  // updates the spinner and the label in `view`
  void internalUpdate(const Object&) { update(tableViewCell()); }
  OPERATION("internalUpdate:", internalUpdate)

 private:
  Ref<QVDFeedSourceViewCellControllerStyle> rowStyle() const;
  bool shouldShowSpinner(const QWFeedSource& source) const;
  String textFor(const Ref<QWFeedSource>& source) const;
};
