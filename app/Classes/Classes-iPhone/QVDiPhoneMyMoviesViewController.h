// The viewer's own films: those that were kept, or those that were downloaded. They can be removed and put in order.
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
