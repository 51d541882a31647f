// One row of a table: its content, and how its cell is created, set up, laid out and measured.
//
//   auto row = make<QWTableViewCellController>();
//   row->setText(film->title());
//   row->setSelectionBlock([=](auto&) { show(film); });
//
// Properties can be set before the row has a cell. To customise a row, override the hooks below or set blocks.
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
  // The height of the following styles depends on their content.
  QWTableViewCellStyleIPadForm,     // labels in a left column, values in a right one
  QWTableViewCellStyleIPhoneForm,   // the label on the left, the value at the right edge
  QWTableViewCellStyleSubtitle2,    // the text above the detail text, both with as many lines as needed
  QWTableViewCellStyleCustomLayout  // arranged by layout boxes on the content view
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

  // ---- content. If the row has a cell, changes are shown at once.

  ACCESSORS(String, text, setText, MultiLine)
  ACCESSORS(String, detailText, setDetailText, MultiLine)
  ACCESSORS(Ref<UIImage>, image, setImage)
  ACCESSORS(UITableViewCellAccessoryType, accessoryType, setAccessoryType)
  ACCESSORS(Ref<UIView>, accessoryView, setAccessoryView)  // replaces `accessoryType`
  ACCESSORS(UITableViewCellAccessoryType, editingAccessoryType, setEditingAccessoryType)
  ACCESSORS(Ref<UIView>, editingAccessoryView, setEditingAccessoryView)
  ACCESSORS(UITableViewCellSelectionStyle, selectionStyle, setSelectionStyle)  // ignored if the row isn't selectable
  PROPERTY(int64_t, indentationLevel, setIndentationLevel)

  // ---- cell style and geometry. A style sheet's values for `cellStyle` and `contentInsets` take precedence.

  ACCESSORS(QWTableViewCellStyle, cellStyle, setCellStyle)
  ACCESSORS(UIEdgeInsets, contentInsets, setContentInsets)
  PROPERTY(double, componentsRatio, setComponentsRatio)  // the value column's share of the content's width
  PROPERTY(double, horizontalSpace, setHorizontalSpace)
  PROPERTY(double, verticalSpace, setVerticalSpace)

  // ---- table and cell

  READONLY(Ref<QWUITableViewCell>, tableViewCell)  // null while the row has none
  Ref<QWTableViewController> parentTableViewController() const;
  Ref<UITableView> parentTableView() const;
  PROPERTY(Weak<QWTableViewCellController>, parentCellController, setParentCellController)  // contains this row
  void scrollToRow();  // scrolls the table so that the row is in its middle
  void scrollToRowAfterDelay(double seconds);
  OPERATION("scrollToRow", scrollToRow)

  // ---- hooks for subclasses, in the order in which they are called

  virtual void onValueChanged() {}
  virtual Ref<QWUITableViewCell> loadCell();
  virtual void initTableViewCell(Cell cell);  // called once for each new cell
  virtual void setupCell(Cell) {}             // called each time the row gets a cell, after its content was set
  virtual void rotateCellAnimated(Cell, bool /*animated*/) {}
  virtual void layoutCell(Cell cell);  // called each time the cell is laid out
  virtual void performLayout();        // the default layout; a layout block replaces it
  virtual void cellDidAppear(Cell) {}
  virtual void cellDidDisappear() {}
  virtual IndexPath willSelectRow() { return indexPath(); }
  virtual void didSelectRow() {}

  void updateLayout(const Object& sender);  // requests a new layout of the cell
  OPERATION("updateLayout:", updateLayout)

  // ---- blocks, as an alternative to a subclass. An empty block removes the previous one.

  void setInitBlock(const QWTableViewCellBlock& block);
  void setSetupBlock(const QWTableViewCellBlock& block);
  void setLayoutBlock(const QWTableViewCellBlock& block);  // replaces performLayout
  void setViewDidAppearBlock(const QWTableViewCellBlock& block);
  void setViewDidDisappearBlock(const QWTableViewCellBlock& block);
  void setLeaveBlock(const QWTableViewCellBlock& block);  // runs when the cell no longer shows this row
  void setSelectionBlock(const QWTableViewCellControllerBlock& block);
  void setAccessorySelectionBlock(const QWTableViewCellControllerBlock& block);
  void setBecomeFirstResponderBlock(const QWTableViewCellControllerBlock& block);
  void setResignFirstResponderBlock(const QWTableViewCellControllerBlock& block);
  void setRemoveBlock(const QWTableViewCellControllerBlock& block);
  void setDeallocBlock(const QWTableViewCellControllerBlock& block);

  // ---- size. The table asks for it again after it was invalidated.

  PROPERTY(QWTableViewCellSizeBlock, sizeBlock, setSizeBlock)  // replaces computeSize
  virtual CGSize computeSize();
  CGSize computeSizeUsingTextDetailTextImage(const String& text, const String& detailText, const Ref<UIImage>& image);
  void invalidateSize() override;  // measures the row again, and updates the table if the size has changed
  CGSize measuredSize() override;
  virtual CGSize preferredSizeConstraintToSize(CGSize) { return {}; }
  virtual bool measuresOwnContent() const { return false; }  // then preferredSizeConstraintToSize measures the row
  bool invalidatedSize() const { return invalidatedSize_; }
  void setInvalidatedSize(bool invalidated) override { invalidatedSize_ = invalidated; }
  bool sizeHasBeenQueriedByTableView() const { return isMeasuring_; }
  bool isInSetup() const { return isInSetup_; }  // size changes are checked at the end of the setup

  // ---- widths

  CGFloat contentViewWidth() const;  // the space for texts and image
  CGFloat tableViewCellWidth() const;
  virtual CGFloat accessoryWidth() const;
  CGFloat editingWidth() const;
  virtual CGFloat computeContentViewSizeForSubCellController() const;  // the same for rows inside this row's cell
  static CGFloat computeTableViewCellViewSizeUsingTableView(const Ref<UITableView>& table);
  static CGFloat computeTableViewCellMarginUsingTableView(const Ref<UITableView>& table);

  // ---- text styles. They are dictionaries with the QWDynamicLayout keys at the end of this file.

  using TextStyle = const Dictionary&;
  Dictionary textStyle();
  Dictionary detailTextStyle();
  Dictionary styleForViewWithKeyPathDefaultStyle(const String& keyPath, TextStyle defaultStyle);
  CGSize sizeForTextWithStyleConstraintToWidth(const String& text, TextStyle style, CGFloat width) const;

  // The content for which the functions below calculate the frames of the labels. Functions named value3 are for
  // QWTableViewCellStyleIPadForm, and those named propertyGrid for QWTableViewCellStyleIPhoneForm.
  struct Contents {
    String text = {};
    Dictionary textStyle = {};
    String detailText = {};
    Dictionary detailTextStyle = {};
    Ref<UIImage> image = {};
  };
  CGRect value3TextFrameUsing(const Contents& contents) const;
  CGRect value3DetailFrameUsing(const Contents& contents) const;
  CGRect propertyGridTextFrameUsing(const Contents& contents) const;
  CGRect propertyGridDetailFrameUsing(const Contents& contents) const;
  CGRect subtitleTextFrameUsing(const Contents& contents) const;
  CGRect subtitleDetailFrameUsing(const Contents& contents, CGRect textFrame) const;

  // ---- keyboard focus, which can move from row to row. By default, a row doesn't accept it.

  virtual bool hasResponder() { return false; }
  virtual Ref<UIView> nextResponder(const Ref<UIView>& /*after*/) { return {}; }  // null returns the first one
  virtual bool becomeFirstResponder();                                            // false if the row refuses the focus
  virtual void resignFirstResponder() {}
  virtual bool showsEditor() const { return false; }  // true while an editor such as a date picker is open
  static bool hasResponderAtIndexPathController(const IndexPath& path, const Ref<QWTableViewController>& table);
  IndexPath findNextResponderWithScrollEnabled(bool /*scrolls*/ = true) const { return findResponder(1); }
  IndexPath findPreviousResponderWithScrollEnabled(bool /*scrolls*/ = true) const { return findResponder(-1); }
  bool hasNextResponder() const { return bool(findResponder(1)); }
  bool hasPreviousResponder() const { return bool(findResponder(-1)); }
  bool activateNextResponder() { return activateResponder(1, this); }  // returns false if there is no such row
  bool activatePreviousResponder() { return activateResponder(-1, this); }

  // ---- background of the cell. Unless a style sheet defines them, corners, borders and separators depend on the row's
  // position in its section.

  void reapplyStyleForBackgroundViews();
  uint64_t viewCornerStyleWithStyle(View view, Style style) override;
  int64_t viewBorderStyleWithStyle(View view, Style style) override;
  int64_t viewSeparatorStyleWithStyle(View view, Style style) override;
  Ref<UIColor> separatorColorForViewWithStyle(View view, Style style) override;
  bool objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner, const QWClassPropertyDescriptor& property,
                                                      Style style) override;

  // ---- called by the list. These functions call the hooks above.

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

  // The context of bindings that are removed when a new cell is created for the row, and when the row is destroyed.
  String cacheLayoutBindingContextId();

 protected:
  Ref<QWUITableViewCell> cellWithStyle(QWTableViewCellStyle style);
  virtual Ref<UIView> accessoryViewInCell() const { return accessoryView(); }  // subclasses may show another one
  void updateAccessory();
  virtual bool centresTextsVertically() const { return true; }  // if the cell is higher than its texts

 private:
  template <class T>
  bool storeIfChanged(T& member, const T& value, const char* key);  // returns whether the value has changed
  void updateLayoutAndSize();
  void updateEditingAccessory();
  void updateSelectionStyle();
  UITableViewCellSelectionStyle effectiveSelectionStyle() const;
  CGFloat accessoryWidthFromStyleSheet() const;

  struct Frames {
    CGRect text, detail;
  };
  Frames labelFrames(const Contents& contents) const;
  CGFloat subtitleLeftEdge(const Contents& contents) const;
  Dictionary labelTextStyle(bool isDetail);
  struct MeasuringScope;
  CGSize sizeFromBlockOrContent();
  CGSize computeCustomLayoutSize();
  CGSize computeContentSize(CGSize availableSize);
  Ref<QWUITableViewCell> setUpTemplateCell();

  struct PositionInSection {
    bool isFirst, isLast;
  };
  PositionInSection positionInSection() const;
  bool isCellBackground(View view) const;
  void findBackgroundStyles(Cell cell);

  IndexPath findResponder(int direction) const;
  bool activateResponder(int direction, const Ref<QWTableViewCellController>& editedRow);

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
  MutableDictionary styleForBackgroundView_, styleForSelectedBackgroundView_;
};

// The keys of a text style. The value of the first one is a UIFont, the other values are numbers.
inline constexpr char QWDynamicLayoutFont[] = "QWDynamicLayoutFont";
inline constexpr char QWDynamicLayoutTextAlignment[] = "QWDynamicLayoutTextAlignment";
inline constexpr char QWDynamicLayoutNumberOfLines[] = "QWDynamicLayoutNumberOfLines";  // 0: no limit
inline constexpr char QWDynamicLayoutLineBreakMode[] = "QWDynamicLayoutLineBreakMode";
