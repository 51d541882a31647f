// Films that the viewer keeps on this device. While the list is edited, a film is taken out by its button, and put in
// another place by a press that moves; the others make room for it.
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
  int64_t indexAt(CGPoint point) const;  // of the film there
  void beginDragging(CGPoint finger);
  void moveDraggedFilm(CGPoint finger);
  void endDragging();
  void setDraggedPlaceHidden(bool hides);

  Ref<QVDViewTemplate> film_;
  Ref<UIGestureRecognizer> press_;
  Object draggedFilm_;
  Ref<UIView> dragImage_;  // of the film, under the finger
  CGPoint fingerPosition_;
  bool isAtEdge_ = false;
};
