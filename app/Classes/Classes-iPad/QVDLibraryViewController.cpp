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
  longPressRecognizer_ = press;
  view()->addGestureRecognizer(press);
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  bindExecuteBlockImmediatlyWithBlock(Object(this), "editing", true,
                                      [this](auto&) { longPressRecognizer_->setEnabled(editing()); });
}
void Library::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  feedHasChanged();
}
void Library::viewWillDisappear(bool animated) {
  endDragging();
  if (editing()) edit(nullptr);
  super::viewWillDisappear(animated);
}
// Disables editing while the list is empty.
void Library::feedHasChanged() {
  super::feedHasChanged();
  bool isEmpty = !items(dataSource())->count();
  if (isEmpty && editing()) edit(nullptr);
  if (editButton()) editButton()->setEnabled(!isEmpty);
}

// ---- films

Ref<QVDViewTemplate> Library::viewTemplateFor(const Object& record) {
  if (filmTemplate_) return filmTemplate_;
  filmTemplate_ = super::viewTemplateFor(record);
  filmTemplate_->setViewSetupBlock(
      [this, original = filmTemplate_->viewSetupBlock()](auto& view, auto& film, auto& owner) {
        original(view, film, owner);
        auto thumbnail = as<QVDThumbnailView>(view);
        auto button = thumbnail->removeButton();
        QWBindingsContext context(owner->ownContext(), QWBindingsContextPolicyKeepPreviousBindings);
        bindEventWithBlock(button, UIControlEventTouchUpInside, [this, film] { removeFilm(film); });
        bindExecuteBlockImmediatlyWithBlock(Object(this), "editing", true,
                                            [this, button](auto&) { button->setHidden(!editing()); });
      });
  return filmTemplate_;
}
void Library::openRecord(const Object& record) {
  if (!editing()) super::openRecord(record);
}
void Library::removeFilm(const Object& film) {
  auto document = QVDDocument::sharedDocument();
  document->removeObjectsForKey(arrayOf(film), objectsKey(*dataSource()));
  document->save();
}

// ---- dragging. The dragged film moves through the list with the finger. Its slot in the grid stays empty until it is
// dropped.

void Library::initializeModelObserver() {
  super::initializeModelObserver();
  auto observer = modelObserver();
  // The dragged film follows the finger, so it must not be animated with the others. An invisible view is animated in
  // its place.
  auto exceptDragged = [this](const QVDModelObserver::CommandBlock& original) {
    return [this, original](auto& command) {
      if (draggedFilm_ && command->model() == draggedFilm_ && !command->view()) command->setView(make<UIView>());
      original(command);
    };
  };
  observer->setInsertAnimationBlock(exceptDragged(observer->insertAnimationBlock()));
  observer->setRemoveAnimationBlock(exceptDragged(observer->removeAnimationBlock()));
  observer->setMoveAnimationBlock(exceptDragged(observer->moveAnimationBlock()));
  observer->setPostChangeNotificationBlock([this, original = observer->postChangeNotificationBlock()](auto& observer) {
    original(observer);
    setDraggedFilmHidden(true);
  });
}
void Library::setDraggedFilmHidden(bool hides) {
  auto index = draggedFilm_ ? items(dataSource())->indexOfObjectIdenticalTo(draggedFilm_) : uint64_t(NSNotFound);
  if (index == NSNotFound) return;
  if (auto filmView = singleViewForModelAtIndex(int64_t(index))) filmView->setHidden(hides);
}
void Library::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  setDraggedFilmHidden(true);  // after a rotation, another view shows the film
}

// A long press on the remove button must not start dragging the film.
bool Library::gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>& touch) {
  return !is<UIButton>(touch->view());
}
void Library::drag(const Ref<UIGestureRecognizer>& press) {
  auto finger = press->locationInView(view());
  if (press->state() == UIGestureRecognizerStateBegan) beginDragging(finger);
  if (press->state() == UIGestureRecognizerStateChanged) moveDraggedFilm(finger);
  if (press->state() >= UIGestureRecognizerStateEnded) endDragging();
}
int64_t Library::indexOfFilmAt(CGPoint point) const {
  auto size = sizeOfSingleView();
  auto first = positionOfSingleViewForModelAtIndex(currentPage() * int64_t(gridSize().width * gridSize().height));
  auto columns = int64_t(gridSize().width), rows = int64_t(gridSize().height);
  auto column = std::clamp(int64_t((point.x - first.x) / size.width), int64_t(0), columns - 1);
  auto row = std::clamp(int64_t((point.y - first.y) / size.height), int64_t(0), rows - 1);
  return (currentPage() * rows + row) * columns + column;
}
void Library::beginDragging(CGPoint finger) {
  auto index = indexOfFilmAt(finger);
  auto films = items(dataSource());
  auto filmView = singleViewForModelAtIndex(index);
  if (draggedFilm_ || index >= int64_t(films->count()) || !filmView) return;
  // The finger may have stopped the page halfway, where it is on another film.
  if (!filmView->pointInsideWithEvent(filmView->convertPointFromView(finger, view()), nullptr)) return;
  draggedFilm_ = films[size_t(index)];
  auto picture = make<UIImageView>(CGRect{positionOfSingleViewForModelAtIndex(index), sizeOfSingleView()});
  picture->setImage(snapshot(*filmView));
  picture->setBackgroundColor(view()->backgroundColor());  // hides the texts below it
  dragImage_ = picture;
  dragImage_->layer()->setZPosition(1);  // above the films that move out of the way
  view()->addSubview(dragImage_);
  fingerPosition_ = finger;
  setDraggedFilmHidden(true);
  UIView::animateWithDurationAnimations(0.15, [&] {
    dragImage_->setTransform(CGAffineTransformMakeScale(1.1, 1.1));
    dragImage_->setAlpha(0.9);
  });
}
void Library::moveDraggedFilm(CGPoint finger) {
  if (!draggedFilm_) return;
  auto center = dragImage_->center();
  dragImage_->setCenter({center.x + finger.x - fingerPosition_.x, center.y + finger.y - fingerPosition_.y});
  fingerPosition_ = finger;
  constexpr CGFloat edge = 32;
  constexpr double patience = 0.6;
  bool isAtEdge = finger.x < edge || finger.x > view()->bounds().size.width - edge;
  if (isAtEdge && !isAtEdge_) performSelectorWithObjectAfterDelay(self(), "turnPage", nullptr, patience);
  if (!isAtEdge) cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "turnPage", nullptr);
  isAtEdge_ = isAtEdge;
  auto films = items(dataSource());
  if (films->indexOfObjectIdenticalTo(draggedFilm_) == NSNotFound) return endDragging();  // the film has expired
  auto index = std::min(indexOfFilmAt(finger), int64_t(films->count()) - 1);
  if (films[size_t(index)] == draggedFilm_) return;
  QVDDocument::sharedDocument()->moveObjectToIndexForKey(draggedFilm_, uint64_t(index), objectsKey(*dataSource()));
}
void Library::turnPage() {
  if (!draggedFilm_) return;
  isAtEdge_ = false;  // if the finger keeps moving at the edge, the next page follows
  scrollToPageAnimated(currentPage() + (fingerPosition_.x < view()->bounds().size.width / 2 ? -1 : 1), true);
}
void Library::endDragging() {
  if (!draggedFilm_) return;
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "turnPage", nullptr);
  isAtEdge_ = false;
  modelObserver()->executeNow();
  auto index = items(dataSource())->indexOfObjectIdenticalTo(draggedFilm_);
  auto filmView = index == NSNotFound ? nullptr : singleViewForModelAtIndex(int64_t(index));
  auto film = std::exchange(draggedFilm_, nullptr);
  auto picture = std::exchange(dragImage_, nullptr);
  if (!filmView) return picture->removeFromSuperview();
  UIView::animateWithDurationAnimationsCompletion(
      0.2,
      [&] {
        picture->setTransform({});
        picture->setFrame({positionOfSingleViewForModelAtIndex(int64_t(index)), sizeOfSingleView()});
        picture->setAlpha(1);
      },
      [self = Ref<Library>(this), film, picture](bool) {  // the film may have moved again
        auto now = items(self->dataSource())->indexOfObjectIdenticalTo(film);
        auto filmView = now == NSNotFound ? nullptr : self->singleViewForModelAtIndex(int64_t(now));
        if (filmView && film != self->draggedFilm_) filmView->setHidden(false);
        picture->removeFromSuperview();
      });
  QVDDocument::sharedDocument()->save();
}
