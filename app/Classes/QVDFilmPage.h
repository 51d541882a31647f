// The page of a film, on whichever device: its picture, what the viewer can do with it, and what there is to know.
#pragma once
#include "app/Classes/QVDMovie.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class UIViewController;

class QVDFilmPage : public UIScrollView {
  OBJECT(QVDFilmPage, UIScrollView)
  static Ref<QVDFilmPage> pageFor(const Ref<UIViewController>& screen);  // which shows it
  ACCESSORS(Ref<QVDMovie>, movie, setMovie)

 private:
  template <class V>
  Ref<V> named(const char* name);
  void showTexts();
  void bindButtons();

  Weak<UIViewController> screen_;
  Ref<QVDMovie> movie_;
};
