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
  void open(const Object& record) override;

 private:
  void remove(const Object& film);
  int64_t indexAt(CGPoint point) const;  // of the film there
  void lift(CGPoint finger);
  void carry(CGPoint finger);
  void letGo();
  void hidePlaceOfLifted(bool hides);

  Ref<QVDViewTemplate> film_;
  Ref<UIGestureRecognizer> press_;
  Object lifted_;
  Ref<UIView> picture_;  // of the film, under the finger
  CGPoint finger_;
  bool isAtEdge_ = false;
};
