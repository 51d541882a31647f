// A row of buttons, one of which is selected.
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/QWTabViewItem.h"

class QWTabView;

enum QWTabViewStyle : int64_t {
  QWTabViewStyleFill,    // all items have the same width
  QWTabViewStyleCenter,  // items keep their own widths, as in the styles below
  QWTabViewStyleLeft,
  QWTabViewStyleRight  // the first item is the rightmost
};

class QWTabViewDelegate {
 public:
  // Called when an item is tapped. The tab view's `selectedIndex` is still the previous one.
  virtual void tabViewDidSelectItemAtIndex(const Ref<QWTabView>&, uint64_t) {}

 protected:
  ~QWTabViewDelegate() = default;
};

class QWTabView : public UIView {
  OBJECT(QWTabView, UIView)
  void init() override;
  void init(CGRect frame) override;  // the height is always 49 points
  virtual void postInit();

  PROPERTY(Weak<QWTabViewDelegate>, delegate, setDelegate)
  ACCESSORS(Array, items, setItems, Copy, Holds<QWTabViewItem>)
  ACCESSORS(uint64_t, selectedIndex, setSelectedIndex)  // setting it doesn't call the delegate

  // Changes of these properties are visible after the next layout.
  PROPERTY(QWTabViewStyle, style, setStyle)
  PROPERTY(CGFloat, itemsSpace, setItemsSpace)
  PROPERTY(UIEdgeInsets, contentInsets, setContentInsets)
  ACCESSORS(Ref<UIView>, selectedTabIndicatorView, setSelectedTabIndicatorView)  // marks the selected item
  void layoutSubviews() override;

  void buttonClicked(const Object& sender);
  OPERATION("buttonClicked:", buttonClicked)

 private:
  Ref<QWTabViewItem> itemAtIndex(uint64_t index) const;
  void setItemSelected(uint64_t index, bool selected);
  void layOutWithEqualWidths(CGRect area);
  void layOutWithItemWidths(CGRect area);
  void layOutIndicator();

  Array items_;
  uint64_t selectedIndex_ = 0;
  Ref<UIView> selectedTabIndicatorView_;
};
