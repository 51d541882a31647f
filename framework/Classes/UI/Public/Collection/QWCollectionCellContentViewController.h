// A small view controller that fills the content of one list item. It has no view of its own: `view()` is the content
// view of the cell that currently shows the item.
//
//   class FilmContent : public QWCollectionCellContentViewController {
//     void viewDidLoad() override {}            // adds its views to view(), once for each new cell
//     void viewWillAppear(bool) override {}     // fills them with value()
//   };
//   make<QWCollectionContentCellController>(make<FilmContent>());
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"

class QWCollectionCellContentViewController : public UIViewController {
  OBJECT(QWCollectionCellContentViewController, UIViewController)
  void init(const String& nibName, const Ref<NSBundle>& bundle) override;
  void dealloc() override;
  virtual String reuseIdentifier();

  // ---- the item

  ACCESSORS(Weak<QWCollectionCellController>, collectionCellController, setCollectionCellController)
  READONLY(Object, value)
  READONLY(IndexPath, indexPath)
  READONLY(Ref<QWCollectionViewController>, collectionViewController)
  READONLY(Ref<UIView>, contentViewCell)  // the cell that shows the item
  READONLY(Ref<UIView>, contentView)      // the view that contains all items, such as the collection view

  // ---- the view, which belongs to the cell

  PROPERTY(Ref<UIView>, reusableView, setReusableView)
  Ref<UIView> view() const override;
  bool isViewLoaded() const override;
  virtual void prepareForReuseUsingContentViewContentViewCell(const Ref<UIView>& content, const Ref<UIView>& cell);
  void attachToCell(const Ref<UIView>& cell);  // uses the cell's content view as its own view
  void detachFromCell() { prepareForReuseUsingContentViewContentViewCell(nullptr, nullptr); }

  void viewWillAppear(bool animated) override;
  void applyStyleToSubViews();
  void styleManagerDidUpdate(const Object& notification);
  OPERATION("styleManagerDidUpdate:", styleManagerDidUpdate)

  PROPERTY(bool, isComputingSize, setIsComputingSize)  // true while the content is laid out only to measure it
  virtual CGSize preferredSizeConstraintToSize(CGSize size);

 private:
  void observeLayoutChanges();
  Weak<QWCollectionCellController> collectionCellController_;
};

// Returns the content view of a cell. If `cell` is another kind of view, returns `cell` itself.
Ref<UIView> contentOfCell(const Ref<UIView>& cell);

// Returns the size that an item's content needs within `size`. It is measured in the cell that shows the item or, if
// there is none, in a cached cell, which `newCell` creates the first time.
CGSize preferredSizeOfContent(QWCollectionCellController& item, QWCollectionCellContentViewController& content,
                              CGSize size, FunctionRef<Ref<UIView>()> newCell);
