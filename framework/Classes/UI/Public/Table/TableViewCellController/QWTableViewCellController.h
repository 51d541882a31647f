// One row of a table: what it shows, and how its cell is made, filled, laid out and measured.
//
//   auto row = make<QWTableViewCellController>();
//   row->setText(film->title());
//   row->setSelectionBlock([=](auto&) { show(film); });
//
// A row may be set up at any time: a cell gets it when it comes into sight. Rows that show more derive from it and
// override its hooks, or bring blocks.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWUITableViewCell.h"
#include "platform/UIKit/Lists/UITableView.h"

class QWTableViewController;

enum QWTableViewCellStyle : int64_t {
  QWTableViewCellStyleDefault,
  QWTableViewCellStyleValue1,
  QWTableViewCellStyleValue2,
  QWTableViewCellStyleSubtitle,
  // These are as high as their texts need.
  QWTableViewCellStyleIPadForm,     // a column of labels on the left, one of values on the right
  QWTableViewCellStyleIPhoneForm,   // the label, and the value at the right edge
  QWTableViewCellStyleSubtitle2,    // the text above the detail, both on as many lines as they need
  QWTableViewCellStyleCustomLayout  // layout boxes on the content view
};

using QWTableViewCellControllerBlock = std::function<void(const Ref<QWTableViewCellController>& row)>;
using QWTableViewCellBlock =
    std::function<void(const Ref<QWTableViewCellController>& row, const Ref<QWUITableViewCell>& cell)>;
using QWTableViewCellSizeBlock = std::function<CGSize(const Ref<QWTableViewCellController>& row)>;

class QWTableViewCellController : public QWCollectionCellController {
  OBJECT(QWTableViewCellController, QWCollectionCellController)
  using Cell = const Ref<QWUITableViewCell>&;
  void postInit() override;
  void dealloc() override;

  // ---- what it shows. Whatever is set reaches the cell at once, while it has one.

  ACCESSORS(String, text, setText, MultiLine)
  ACCESSORS(String, detailText, setDetailText, MultiLine)
  ACCESSORS(Ref<UIImage>, image, setImage)
  ACCESSORS(UITableViewCellAccessoryType, accessoryType, setAccessoryType)
  ACCESSORS(Ref<UIView>, accessoryView, setAccessoryView)  // in place of the type
  ACCESSORS(UITableViewCellAccessoryType, editingAccessoryType, setEditingAccessoryType)
  ACCESSORS(Ref<UIView>, editingAccessoryView, setEditingAccessoryView)
  ACCESSORS(UITableViewCellSelectionStyle, selectionStyle, setSelectionStyle)  // none for rows that can't be selected
  PROPERTY(int64_t, indentationLevel, setIndentationLevel)

  // ---- its shape. What a sheet says about the first two wins.

  ACCESSORS(QWTableViewCellStyle, cellStyle, setCellStyle)
  ACCESSORS(UIEdgeInsets, contentInsets, setContentInsets)
  PROPERTY(double, componentsRatio, setComponentsRatio)  // of the content's width, for the column of values
  PROPERTY(double, horizontalSpace, setHorizontalSpace)
  PROPERTY(double, verticalSpace, setVerticalSpace)

  // ---- where it is

  READONLY(Ref<QWUITableViewCell>, tableViewCell)  // nothing while it has none
  Ref<QWTableViewController> parentTableViewController() const;
  Ref<UITableView> parentTableView() const;
  PROPERTY(Weak<QWTableViewCellController>, parentCellController, setParentCellController)  // whose cell it lies in
  void scrollToRow();                                                                       // to the middle
  void scrollToRowAfterDelay(double seconds);
  OPERATION("scrollToRow", scrollToRow)

  // ---- hooks, in the order in which they are called

  virtual void onValueChanged() {}
  virtual Ref<QWUITableViewCell> loadCell();
  virtual void initTableViewCell(Cell cell);  // once for each new cell
  virtual void setupCell(Cell) {}             // whenever a cell is to show this row, which it does already
  virtual void rotateCellAnimated(Cell, bool /*animated*/) {}
  virtual void layoutCell(Cell cell);  // each time that the cell is laid out
  virtual void performLayout();        // what that does unless there is a layout block
  virtual void cellDidAppear(Cell) {}
  virtual void cellDidDisappear() {}
  virtual IndexPath willSelectRow() { return indexPath(); }
  virtual void didSelectRow() {}

  void updateLayout(const Object& sender);  // the cell is laid out again, soon
  OPERATION("updateLayout:", updateLayout)

  // ---- blocks, in place of a subclass. An empty one takes the former away.

  void setInitBlock(const QWTableViewCellBlock& block);
  void setSetupBlock(const QWTableViewCellBlock& block);
  void setLayoutBlock(const QWTableViewCellBlock& block);  // in place of performLayout
  void setViewDidAppearBlock(const QWTableViewCellBlock& block);
  void setViewDidDisappearBlock(const QWTableViewCellBlock& block);
  void setLeaveBlock(const QWTableViewCellBlock& block);  // the cell is another row's from now on
  void setSelectionBlock(const QWTableViewCellControllerBlock& block);
  void setAccessorySelectionBlock(const QWTableViewCellControllerBlock& block);
  void setBecomeFirstResponderBlock(const QWTableViewCellControllerBlock& block);
  void setResignFirstResponderBlock(const QWTableViewCellControllerBlock& block);
  void setRemoveBlock(const QWTableViewCellControllerBlock& block);
  void setDeallocBlock(const QWTableViewCellControllerBlock& block);

  // ---- its size. The table asks for it when it was called invalid.

  PROPERTY(QWTableViewCellSizeBlock, sizeBlock, setSizeBlock)  // in place of computeSize
  virtual CGSize computeSize();
  CGSize computeSizeUsingTextDetailTextImage(const String& text, const String& detailText, const Ref<UIImage>& image);
  void invalidateSize() override;  // compares it, and lets the table ask when it has changed
  CGSize measuredSize() override;
  virtual CGSize preferredSizeConstraintToSize(CGSize) { return {}; }
  virtual bool measuresOwnContent() const { return false; }  // the cell asks the former for its size
  bool invalidatedSize() const { return invalidatedSize_; }
  void setInvalidatedSize(bool invalidated) override { invalidatedSize_ = invalidated; }
  bool sizeHasBeenQueriedByTableView() const { return isMeasuring_; }
  bool isInSetup() const { return isInSetup_; }  // its size is compared when that ends

  // ---- room in its table

  CGFloat contentViewWidth() const;  // for texts and image
  CGFloat tableViewCellWidth() const;
  virtual CGFloat accessoryWidth() const;
  CGFloat editingWidth() const;
  virtual CGFloat computeContentViewSizeForSubCellController() const;  // for rows in its own cell
  static CGFloat computeTableViewCellViewSizeUsingTableView(const Ref<UITableView>& table);
  static CGFloat computeTableViewCellMarginUsingTableView(const Ref<UITableView>& table);

  // ---- texts. How one is set stands in a dictionary, under the keys below.

  using TextStyle = const Dictionary&;
  Dictionary textStyle();
  Dictionary detailTextStyle();
  Dictionary styleForViewWithKeyPathDefaultStyle(const String& keyPath, TextStyle unset);
  CGSize sizeForTextWithStyleConstraintToWidth(const String& text, TextStyle style, CGFloat width) const;

  // Their places in the three styles that measure them, in whole points.
  struct Contents {
    String text = {};
    Dictionary textStyle = {};
    String detailText = {};
    Dictionary detailTextStyle = {};
    Ref<UIImage> image = {};
  };
  CGRect value3TextFrameUsing(const Contents& shown) const;
  CGRect value3DetailFrameUsing(const Contents& shown) const;
  CGRect propertyGridTextFrameUsing(const Contents& shown) const;
  CGRect propertyGridDetailFrameUsing(const Contents& shown) const;
  CGRect subtitleTextFrameUsing(const Contents& shown) const;
  CGRect subtitleDetailFrameUsing(const Contents& shown, CGRect textFrame) const;

  // ---- the focus, and its way to the next row that takes it. The base takes none.

  virtual bool hasResponder() { return false; }
  virtual Ref<UIView> nextResponder(const Ref<UIView>& /*after*/) { return {}; }  // nothing stands for the first one
  virtual bool becomeFirstResponder();                                            // whether it took the focus
  virtual void resignFirstResponder() {}
  virtual bool showsEditor() const { return false; }  // of its own, such as a picker
  static bool hasResponderAtIndexPathController(const IndexPath& path, const Ref<QWTableViewController>& table);
  IndexPath findNextResponderWithScrollEnabled(bool /*scrolls*/ = true) const { return findResponder(1); }
  IndexPath findPreviousResponderWithScrollEnabled(bool /*scrolls*/ = true) const { return findResponder(-1); }
  bool hasNextResponder() const { return bool(findResponder(1)); }
  bool hasPreviousResponder() const { return bool(findResponder(-1)); }
  bool activateNextResponder() { return activateResponder(1, this); }  // whether there is one
  bool activatePreviousResponder() { return activateResponder(-1, this); }

  // ---- its look as a part of its section: what a sheet leaves open follows its place there

  void reapplyStyleForBackgroundViews();
  uint64_t viewCornerStyleWithStyle(View view, Style style) override;
  int64_t viewBorderStyleWithStyle(View view, Style style) override;
  int64_t viewSeparatorStyleWithStyle(View view, Style style) override;
  Ref<UIColor> separatorColorForViewWithStyle(View view, Style style) override;
  bool objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner, const QWClassPropertyDescriptor& property,
                                                      Style style) override;

  // ---- what the list asks; the hooks above are called from here

  void setName(String name) override;
  void setValue(Object value) override;
  void setIndexPath(IndexPath path) override;
  void setFlags(uint64_t flags) override;
  void setView(Ref<UIView> view) override;
  String identifier() override;
  Ref<UIView> loadView() override;
  void initView(const Ref<UIView>& view) override;
  void setupView(const Ref<UIView>& view) override;
  void leaveView(const Ref<UIView>& view) override;
  void rotateViewAnimated(const Ref<UIView>& view, bool animated) override;
  void viewDidAppear(const Ref<UIView>& view) override;
  void viewDidDisappear() override;
  IndexPath willSelect() override { return willSelectRow(); }
  void didSelect() override;

  // What is bound in it goes when another cell is made for the row, and with the row.
  String cacheLayoutBindingContextId();

 protected:
  Ref<QWUITableViewCell> cellWithStyle(QWTableViewCellStyle style);
  virtual Ref<UIView> accessoryViewInCell() const { return accessoryView(); }  // in the cell
  void updateAccessory();
  virtual bool centresTextsVertically() const {
    return true;
  }  // those below one another, in what is higher than they are

 private:
  template <class T>
  bool storeIfChanged(T& slot, const T& value, const char* key);  // whether it is another one
  void updateLayoutAndSize();
  void updateEditingAccessory();
  void updateSelectionStyle();
  UITableViewCellSelectionStyle effectiveSelectionStyle() const;
  CGFloat accessoryWidthFromStyleSheet() const;

  struct Frames {
    CGRect text, detail;
  };
  Frames labelFrames(const Contents& shown) const;
  CGFloat subtitleLeftEdge(const Contents& shown) const;
  Dictionary labelTextStyle(bool isDetail);
  struct MeasuringScope;
  CGSize calculateSize();
  CGSize computeCustomLayoutSize();
  CGSize computeContentSize(CGSize room);
  Ref<QWUITableViewCell> setUpTemplateCell();

  struct PositionInSection {
    bool isFirst, isLast;
  };
  PositionInSection positionInSection() const;  // in its section
  bool isCellBackground(View view) const;
  void findBackgroundStyles(Cell cell);

  IndexPath findResponder(int way) const;
  bool activateResponder(int way, const Ref<QWTableViewCellController>& edited);

  String text_, detailText_, identifier_, cacheLayoutBindingContextId_;
  Ref<UIImage> image_;
  Ref<UIView> accessoryView_, editingAccessoryView_;
  UITableViewCellAccessoryType accessoryType_ = UITableViewCellAccessoryNone;
  UITableViewCellAccessoryType editingAccessoryType_ = UITableViewCellAccessoryNone;
  UITableViewCellSelectionStyle selectionStyle_ = UITableViewCellSelectionStyleBlue;
  QWTableViewCellStyle cellStyle_ = QWTableViewCellStyleDefault;
  UIEdgeInsets contentInsets_;

  bool invalidatedSize_ = true, isMeasuring_ = false, isInSetup_ = true, sizeMayHaveChanged_ = false;
  Dictionary textLabelStyle_, detailTextLabelStyle_;
  bool hasCheckedStyleToReapply_ = false;
  MutableDictionary styleForBackgroundView_, styleForSelectedBackgroundView_;  // of its cell
};

// What a text is measured with: a font, and numbers for the rest.
inline constexpr char QWDynamicLayoutFont[] = "QWDynamicLayoutFont";
inline constexpr char QWDynamicLayoutTextAlignment[] = "QWDynamicLayoutTextAlignment";
inline constexpr char QWDynamicLayoutNumberOfLines[] = "QWDynamicLayoutNumberOfLines";  // 0 for any
inline constexpr char QWDynamicLayoutLineBreakMode[] = "QWDynamicLayoutLineBreakMode";
