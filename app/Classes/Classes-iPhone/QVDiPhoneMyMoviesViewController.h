// Shows the viewer's favourites or downloaded films. They can be removed and sorted.
#pragma once
#include "app/Classes/Classes-iPhone/QVDiPhoneFeedViewController.h"

class UISegmentedControl;

class QVDiPhoneMyMoviesViewController : public QVDiPhoneFeedViewController {
  OBJECT(QVDiPhoneMyMoviesViewController, QVDiPhoneFeedViewController)
  void postInit() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void feedHasChanged() override;
  PROPERTY(Ref<UISegmentedControl>, segmentedControl, setSegmentedControl)
  void showChosenList();
  OPERATION("showChosenList", showChosenList)

 protected:
  Ref<QWFeedSource> newSource() override;
};
