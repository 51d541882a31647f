#include "app/Classes/Classes-iPad/QVDLibraryViewController.h"

#include <algorithm>

#include "app/Classes/Classes-iPad/QVDThumbnailView.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/QVDDocument.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/UI/Public/Controllers/Snapshots/Snapshot.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"
#include "platform/UIKit/Views/UIImageView.h"

IMPLEMENT(QVDLibraryViewController)

using Library = QVDLibraryViewController;

void Library::setupGrid() {
  super::setupGrid();
  setEditable(true);
  setIsLanguageDependent(false);
}
void Library::viewDidLoad() {
  super::viewDidLoad();
  auto press = make<UILongPressGestureRecognizer>(Object(this), "drag:");
  press->setMinimumPressDuration(0.2);
  press->setDelegate(this);
  press_ = press;
  view()->addGestureRecognizer(press);
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  bindExecuteBlockImmediatlyWithBlock(Object(this), "editing", true, [this](auto&) { press_->setEnabled(editing()); });
}
void Library::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  feedHasChanged();
}
void Library::viewWillDisappear(bool animated) {
  letGo();
  if (editing()) edit(nullptr);
  super::viewWillDisappear(animated);
}
// Where there is nothing, there is nothing to edit.
void Library::feedHasChanged() {
  super::feedHasChanged();
  bool isEmpty = !items(dataSource())->count();
  if (isEmpty && editing()) edit(nullptr);
  if (editButton()) editButton()->setEnabled(!isEmpty);
}

// ---- films

Ref<QVDViewTemplate> Library::viewTemplateFor(const Object& record) {
  if (film_) return film_;
  film_ = super::viewTemplateFor(record);
  film_->setViewSetupBlock([this, usual = film_->viewSetupBlock()](auto& view, auto& film, auto& owner) {
    usual(view, film, owner);
    auto thumbnail = as<QVDThumbnailView>(view);
    auto button = thumbnail->removeButton();
    QWBindingsContext context(owner->ownContext(), QWBindingsContextPolicyKeepPreviousBindings);
    bindEventWithBlock(button, UIControlEventTouchUpInside, [this, film] { remove(film); });
    bindExecuteBlockImmediatlyWithBlock(Object(this), "editing", true,
                                        [this, button](auto&) { button->setHidden(!editing()); });
  });
  return film_;
}
void Library::open(const Object& record) {
  if (!editing()) super::open(record);
}
void Library::remove(const Object& film) {
  auto document = QVDDocument::sharedDocument();
  document->removeObjectsForKey(arrayOf(film), objectsKey(*dataSource()));
  document->save();
}

// ---- another order. What is lifted has no place on the screen until it is let go, though it has one in the list.

void Library::initializeModelObserver() {
  super::initializeModelObserver();
  auto observer = modelObserver();
  // The finger moves its picture: an invisible one takes part in the animation of the others.
  auto except = [this](const QVDModelObserver::CommandBlock& usual) {
    return [this, usual](auto& command) {
      if (lifted_ && command->model() == lifted_ && !command->view()) command->setView(make<UIView>());
      usual(command);
    };
  };
  observer->setInsertAnimationBlock(except(observer->insertAnimationBlock()));
  observer->setRemoveAnimationBlock(except(observer->removeAnimationBlock()));
  observer->setMoveAnimationBlock(except(observer->moveAnimationBlock()));
  observer->setPostChangeNotificationBlock([this, usual = observer->postChangeNotificationBlock()](auto& observer) {
    usual(observer);
    hidePlaceOfLifted(true);
  });
}
void Library::hidePlaceOfLifted(bool hides) {
  auto index = lifted_ ? items(dataSource())->indexOfObjectIdenticalTo(lifted_) : uint64_t(NSNotFound);
  if (index == NSNotFound) return;
  if (auto place = singleViewForModelAtIndex(int64_t(index))) place->setHidden(hides);
}
void Library::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  hidePlaceOfLifted(true);  // it is a new one after a turn of the device
}

// Who takes their time over the button that takes a film out doesn't want to lift it.
bool Library::gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>& touch) {
  return !is<UIButton>(touch->view());
}
void Library::drag(const Ref<UIGestureRecognizer>& press) {
  auto finger = press->locationInView(view());
  if (press->state() == UIGestureRecognizerStateBegan) lift(finger);
  if (press->state() == UIGestureRecognizerStateChanged) carry(finger);
  if (press->state() >= UIGestureRecognizerStateEnded) letGo();
}
int64_t Library::indexAt(CGPoint point) const {
  auto size = sizeOfSingleView();
  auto first = positionOfSingleViewForModelAtIndex(currentPage() * int64_t(gridSize().width * gridSize().height));
  auto columns = int64_t(gridSize().width), rows = int64_t(gridSize().height);
  auto column = std::clamp(int64_t((point.x - first.x) / size.width), int64_t(0), columns - 1);
  auto row = std::clamp(int64_t((point.y - first.y) / size.height), int64_t(0), rows - 1);
  return (currentPage() * rows + row) * columns + column;
}
void Library::lift(CGPoint finger) {
  auto index = indexAt(finger);
  auto films = items(dataSource());
  auto place = singleViewForModelAtIndex(index);
  if (lifted_ || index >= int64_t(films->count()) || !place) return;
  lifted_ = films[size_t(index)];
  auto picture = make<UIImageView>(CGRect{positionOfSingleViewForModelAtIndex(index), sizeOfSingleView()});
  picture->setImage(snapshot(*place));
  picture->setBackgroundColor(view()->backgroundColor());  // texts below it don't mix with its own
  picture_ = picture;
  picture_->layer()->setZPosition(1);  // above those that make way
  view()->addSubview(picture_);
  finger_ = finger;
  hidePlaceOfLifted(true);
  UIView::animateWithDurationAnimations(0.15, [&] {
    picture_->setTransform(CGAffineTransformMakeScale(1.1, 1.1));
    picture_->setAlpha(0.9);
  });
}
void Library::carry(CGPoint finger) {
  if (!lifted_) return;
  auto center = picture_->center();
  picture_->setCenter({center.x + finger.x - finger_.x, center.y + finger.y - finger_.y});
  finger_ = finger;
  constexpr CGFloat edge = 32;
  constexpr double patience = 0.6;
  bool isAtEdge = finger.x < edge || finger.x > view()->bounds().size.width - edge;
  if (isAtEdge && !isAtEdge_) performSelectorWithObjectAfterDelay(self(), "turnPage", nullptr, patience);
  if (!isAtEdge) cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "turnPage", nullptr);
  isAtEdge_ = isAtEdge;
  auto films = items(dataSource());
  if (films->indexOfObjectIdenticalTo(lifted_) == NSNotFound) return letGo();  // its time was up
  auto index = std::min(indexAt(finger), int64_t(films->count()) - 1);
  if (films[size_t(index)] == lifted_) return;
  QVDDocument::sharedDocument()->moveObjectToIndexForKey(lifted_, uint64_t(index), objectsKey(*dataSource()));
}
void Library::turnPage() {
  if (!lifted_) return;
  isAtEdge_ = false;  // who stays there wants the next one, too
  scrollToPageAnimated(currentPage() + (finger_.x < view()->bounds().size.width / 2 ? -1 : 1), true);
}
void Library::letGo() {
  if (!lifted_) return;
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "turnPage", nullptr);
  isAtEdge_ = false;
  modelObserver()->executeNow();
  auto index = items(dataSource())->indexOfObjectIdenticalTo(lifted_);
  auto place = index == NSNotFound ? nullptr : singleViewForModelAtIndex(int64_t(index));
  auto film = std::exchange(lifted_, nullptr);
  auto picture = std::exchange(picture_, nullptr);
  if (!place) return picture->removeFromSuperview();
  UIView::animateWithDurationAnimationsCompletion(
      0.2,
      [&] {
        picture->setTransform({});
        picture->setFrame({positionOfSingleViewForModelAtIndex(int64_t(index)), sizeOfSingleView()});
        picture->setAlpha(1);
      },
      [self = Ref<Library>(this), film, picture](bool) {  // its place may be another one by now
        auto now = items(self->dataSource())->indexOfObjectIdenticalTo(film);
        auto place = now == NSNotFound ? nullptr : self->singleViewForModelAtIndex(int64_t(now));
        if (place && film != self->lifted_) place->setHidden(false);
        picture->removeFromSuperview();
      });
  QVDDocument::sharedDocument()->save();
}
