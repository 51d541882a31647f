// A row of buttons of which one is selected.
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/QWTabViewItem.h"

class QWTabView;

enum QWTabViewStyle : int64_t {
  QWTabViewStyleFill,    // all of the same width
  QWTabViewStyleCenter,  // the others leave the items their sizes
  QWTabViewStyleLeft,
  QWTabViewStyleRight  // the first one is the rightmost
};

class QWTabViewDelegate {
 public:
  // An item was tapped. The tab view still has the former index.
  virtual void tabViewDidSelectItemAtIndex(const Ref<QWTabView>&, uint64_t) {}

 protected:
  ~QWTabViewDelegate() = default;
};

class QWTabView : public UIView {
  OBJECT(QWTabView, UIView)
  void init() override;
  void init(CGRect frame) override;  // it is 49 points high, whatever was asked for
  virtual void postInit();

  PROPERTY(Weak<QWTabViewDelegate>, delegate, setDelegate)
  ACCESSORS(Array, items, setItems, Copy, Holds<QWTabViewItem>)
  ACCESSORS(uint64_t, selectedIndex, setSelectedIndex)  // the delegate isn't told

  // What is set here shows with the next layout.
  PROPERTY(QWTabViewStyle, style, setStyle)
  PROPERTY(CGFloat, itemsSpace, setItemsSpace)
  PROPERTY(UIEdgeInsets, contentInsets, setContentInsets)
  ACCESSORS(Ref<UIView>, selectedTabIndicatorView, setSelectedTabIndicatorView)  // over the selected item, at the top
  void layoutSubviews() override;

  void buttonClicked(const Object& sender);
  OPERATION("buttonClicked:", buttonClicked)

 private:
  Ref<QWTabViewItem> itemAtIndex(uint64_t index) const;
  void setItemSelected(uint64_t index, bool selected);
  void layOutWithEqualWidths(CGRect room);
  void layOutWithOwnWidths(CGRect room);
  void layOutIndicator();

  Array items_;
  uint64_t selectedIndex_ = 0;
  Ref<UIView> selectedTabIndicatorView_;
};
