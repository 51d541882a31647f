// Shows the viewer's own films: favourites or downloads. In editing mode, a button removes a film, and a long press
// drags it to another position while the other films move out of the way.
#pragma once
#include "app/Classes/Classes-iPad/QVDThumbnailsViewController.h"

class UIGestureRecognizer;
class UIImageView;

class QVDLibraryViewController : public QVDThumbnailsViewController {
  OBJECT(QVDLibraryViewController, QVDThumbnailsViewController)
  void setupGrid() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidLayoutSubviews() override;
  void initializeModelObserver() override;
  Ref<QVDViewTemplate> viewTemplateFor(const Object& record) override;
  void feedHasChanged() override;

  bool gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>& touch) override;
  void drag(const Ref<UIGestureRecognizer>& press);
  OPERATION("drag:", drag)
  void turnPage();
  OPERATION("turnPage", turnPage)

 protected:
  void openRecord(const Object& record) override;

 private:
  void removeFilm(const Object& film);
  int64_t indexOfFilmAt(CGPoint point) const;  // index of the film at this point
  void beginDragging(CGPoint finger);
  void moveDraggedFilm(CGPoint finger);
  void endDragging();
  void setDraggedFilmHidden(bool hides);

  Ref<QVDViewTemplate> filmTemplate_;
  Ref<UIGestureRecognizer> longPressRecognizer_;
  Object draggedFilm_;
  Ref<UIView> dragImage_;  // snapshot of the dragged film, which follows the finger
  CGPoint fingerPosition_;
  bool isAtEdge_ = false;
};
