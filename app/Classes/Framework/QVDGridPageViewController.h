// Where the viewer is in the pages of a grid, for the navigation bar: dots for a few pages, numbers for many.
#pragma once
#include "app/Classes/Framework/QVDGridTableViewController.h"
#include "platform/UIKit/Controls/UIPageControl.h"
#include "platform/UIKit/Controls/UISlider.h"

class UIActivityIndicatorView;

enum class PageDisplay : int32_t { Nothing, Dots, Numbers };
PageDisplay displayFor(int64_t pages);

void setMaximumPosition(UISlider& slider, float pages);
inline void setPosition(UIPageControl& control, int64_t page) { control.setCurrentPage(page); }

class QVDGridPageViewController : public UIViewController {
  OBJECT(QVDGridPageViewController, UIViewController)
  void init(const Ref<QVDGridTableViewController>& grid);
  void dealloc() override;
  ACCESSORS(Weak<QVDGridTableViewController>, gridController, setGridController)  // which owns it
  PROPERTY(Ref<UIPageControl>, pageControl, setPageControl)
  PROPERTY(Ref<UILabel>, pageLabel, setPageLabel)

  PageDisplay displayMode() const;
  void updateDataSource(const Ref<QWFeedSource>&) { updateDisplay(false); }
  void updateDisplay(bool animated);
  void pageCountChanged(const Ref<NSNumber>& count);
  void pageChanged(const Ref<NSNumber>& page);
  OPERATION("pageCountChanged:", pageCountChanged)
  OPERATION("pageChanged:", pageChanged)

 private:
  Weak<QVDGridTableViewController> grid_;
};

// The same with a slider that leads to any page.
class QVDGridSliderViewController : public UIViewController {
  OBJECT(QVDGridSliderViewController, UIViewController)
  void init(const Ref<QVDGridTableViewController>& grid);
  void dealloc() override;
  ACCESSORS(Weak<QVDGridTableViewController>, gridController, setGridController)
  PROPERTY(Ref<UISlider>, pageSlider, setPageSlider)
  PROPERTY(Ref<UIPageControl>, pageControl, setPageControl)
  PROPERTY(Ref<UIActivityIndicatorView>, activityIndicator, setActivityIndicator)
  PROPERTY(Ref<UILabel>, minLabel, setMinLabel)
  PROPERTY(Ref<UILabel>, maxLabel, setMaxLabel)

  PageDisplay displayMode() const;
  void updateDataSource(const Ref<QWFeedSource>& source);
  void updateBindings(const Ref<QWFeedSource>& source);
  void updateDisplay(bool animated);
  void pageCountChanged(const Ref<NSNumber>& count);
  void pageChanged(const Ref<NSNumber>& page);
  void pageSliderValueChanged(const Ref<UISlider>& slider);
  OPERATION("pageCountChanged:", pageCountChanged)
  OPERATION("pageChanged:", pageChanged)
  OPERATION("pageSliderValueChanged:", pageSliderValueChanged)

 private:
  void loadControls(const Ref<QVDGridTableViewController>& grid);
  String itemCount() const;
  Weak<QVDGridTableViewController> grid_;
};
