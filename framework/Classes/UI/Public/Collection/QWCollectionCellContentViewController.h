// Describes one item of a list as a small screen. It has no view of its own: it adopts the content of whatever cell
// shows its item, and gives it up when the cell goes to another one.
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

  // ---- its item

  ACCESSORS(Weak<QWCollectionCellController>, collectionCellController, setCollectionCellController)
  READONLY(Object, value)
  READONLY(IndexPath, indexPath)
  READONLY(Ref<QWCollectionViewController>, collectionViewController)
  READONLY(Ref<UIView>, contentViewCell)  // that shows it
  READONLY(Ref<UIView>, contentView)      // of the list

  // ---- its view: that of the cell

  PROPERTY(Ref<UIView>, reusableView, setReusableView)
  Ref<UIView> view() const override;
  bool isViewLoaded() const override;
  virtual void prepareForReuseUsingContentViewContentViewCell(const Ref<UIView>& content, const Ref<UIView>& cell);
  void attachToCell(const Ref<UIView>& cell);  // adopts its content
  void detachFromCell() { prepareForReuseUsingContentViewContentViewCell(nullptr, nullptr); }

  void viewWillAppear(bool animated) override;
  void applyStyleToSubViews();
  void styleManagerDidUpdate(const Object& notification);
  OPERATION("styleManagerDidUpdate:", styleManagerDidUpdate)

  PROPERTY(bool, isComputingSize, setIsComputingSize)  // it is laid out to be measured, not to be seen
  virtual CGSize preferredSizeConstraintToSize(CGSize size);

 private:
  void observeLayoutChanges();
  Weak<QWCollectionCellController> collectionCellController_;
};

// What a cell shows lies in its content view; any other view is all content.
Ref<UIView> contentOfCell(const Ref<UIView>& cell);

// What the content of an item wants, measured in the cell that shows it, or else in one that is kept for that: the
// first time it is made here, by the block.
CGSize preferredSizeOfContent(QWCollectionCellController& item, QWCollectionCellContentViewController& content,
                              CGSize size, Passing<Ref<UIView>()> newCell);
