// Shows the current page of a grid in the navigation bar: as dots if there are few pages, otherwise as item numbers
// like "13 - 24".
#pragma once
#include "app/Classes/Framework/QVDGridTableViewController.h"
#include "platform/UIKit/Controls/UIPageControl.h"
#include "platform/UIKit/Controls/UISlider.h"

class UIActivityIndicatorView;

enum class PageDisplay : int32_t { Nothing, Dots, Numbers };
PageDisplay pageDisplayFor(int64_t pages);

void setMaximumPosition(UISlider& slider, float pages);
inline void setPosition(UIPageControl& control, int64_t page) { control.setCurrentPage(page); }

class QVDGridFollowingViewController : public UIViewController {
  OBJECT(QVDGridFollowingViewController, UIViewController)
  void dealloc() override;
  ACCESSORS(Weak<QVDGridTableViewController>, gridController, setGridController)  // owns this controller
  PageDisplay displayMode() const;
  uint64_t itemCount() const;
  virtual void updateDataSource(const Ref<QWFeedSource>& /*source*/) {}  // called when the grid gets another source
  virtual void pageCountChanged(const Ref<NSNumber>& /*count*/) {}
  virtual void pageChanged(const Ref<NSNumber>& /*page*/) {}
  OPERATION("pageCountChanged:", pageCountChanged)
  OPERATION("pageChanged:", pageChanged)

 private:
  String gridBindingsContext() const { return format("<%p>_grid", this); }
  Weak<QVDGridTableViewController> grid_;
};

class QVDGridPageViewController : public QVDGridFollowingViewController {
  OBJECT(QVDGridPageViewController, QVDGridFollowingViewController)
  void init(const Ref<QVDGridTableViewController>& grid);
  PROPERTY(Ref<UIPageControl>, pageControl, setPageControl)
  PROPERTY(Ref<UILabel>, pageLabel, setPageLabel)

  void updateDataSource(const Ref<QWFeedSource>& source) override;
  void updateDisplay(bool animated);
  void pageCountChanged(const Ref<NSNumber>& count) override;
  void pageChanged(const Ref<NSNumber>& page) override;

 private:
  void updatePageLabel();
};

// Like QVDGridPageViewController, but with a slider instead of item numbers.
class QVDGridSliderViewController : public QVDGridFollowingViewController {
  OBJECT(QVDGridSliderViewController, QVDGridFollowingViewController)
  void init(const Ref<QVDGridTableViewController>& grid);
  PROPERTY(Ref<UISlider>, pageSlider, setPageSlider)
  PROPERTY(Ref<UIPageControl>, pageControl, setPageControl)
  PROPERTY(Ref<UIActivityIndicatorView>, activityIndicator, setActivityIndicator)
  PROPERTY(Ref<UILabel>, minLabel, setMinLabel)
  PROPERTY(Ref<UILabel>, maxLabel, setMaxLabel)

  void updateDataSource(const Ref<QWFeedSource>& source) override;
  void updateBindings(const Ref<QWFeedSource>& source);
  void updateDisplay(bool animated);
  void pageCountChanged(const Ref<NSNumber>& count) override;
  void pageChanged(const Ref<NSNumber>& page) override;
  void pageSliderValueChanged(const Ref<UISlider>& slider);
  OPERATION("pageSliderValueChanged:", pageSliderValueChanged)

 private:
  void loadControls(const Ref<QVDGridTableViewController>& grid);
};
