// Adds a QWCollectionCellContentViewController to any class of cell controllers:
//
//   class QWCollectionContentCellController : public CellControllerWithContent<QWCollectionCellController> { ... };
//
// The content is notified that it appears when a cell is set up for it. It is notified that it disappears when the cell
// becomes invisible or shows another item.
#pragma once
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionCellContentViewController.h"

template <class Item>
class CellControllerWithContent : public Item {
 public:
  virtual Ref<QWCollectionCellContentViewController> contentViewController() const = 0;

  void dealloc() override {
    hideContent();
    if (auto content = contentViewController()) content->setCollectionCellController(nullptr);
    Item::dealloc();
  }
  // Sets the content's cell controller again, because the content finds its style and its navigation controller through
  // the list.
  void setContainerController(Ref<QWCollectionViewController> list) override {
    Item::setContainerController(list);
    if (auto content = contentViewController()) content->setCollectionCellController(this);
  }
  String identifier() override {
    auto content = contentViewController();
    return format("%@_%@", Item::identifier(), content ? content->reuseIdentifier() : "");
  }

  void initView(const Ref<UIView>& cell) override {
    Item::initView(cell);
    auto content = contentViewController();
    if (!content) return;
    content->attachToCell(cell);
    content->viewDidLoad();
  }
  void setupView(const Ref<UIView>& cell) override {
    hideContent();
    auto content = contentViewController();
    if (content) {
      content->attachToCell(cell);
      content->viewWillAppear(false);
    }
    Item::setupView(cell);
    if (content) content->viewDidAppear(false);
    isContentShown_ = true;
  }
  void viewDidAppear(const Ref<UIView>& cell) override {
    Item::viewDidAppear(cell);
    if (contentViewController() && !isContentShown_) setupView(cell);
  }
  void viewDidDisappear() override {
    Item::viewDidDisappear();
    hideContent();
  }
  void setView(Ref<UIView> cell) override {
    Item::setView(cell);
    if (!cell) viewDidDisappear();
  }

  void applyStyle() override {
    Item::applyStyle();
    if (!this->view() || !contentViewController()) return;
    auto shown = contentOfCell(this->view());
    layoutBox(shown).setSizeToFitLayoutBoxes(false);
    appliedStyle.set(*shown, nullptr);  // the content applies its own style
  }

 protected:
  bool isContentShown() const { return isContentShown_; }

 private:
  void hideContent() {
    auto content = contentViewController();
    if (!std::exchange(isContentShown_, false) || !content) return;
    content->viewWillDisappear(false);
    content->viewDidDisappear(false);
    content->detachFromCell();
  }
  bool isContentShown_ = false;
};
