// The page of a film, on whichever device: its picture, what the viewer can do with it, what there is to know, and
// films like it. What the catalogue didn't answer is asked for again: first soon, then less often, and each time that
// the page appears.
#pragma once
#include "app/Classes/Films/FilmActions.h"
#include "app/Classes/Framework/QVDFeedFollower.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class FilmDownloadFollower;
class QVDPartner;

class QVDFilmPage : public UIScrollView, public QVDFeedScreen {
  OBJECT(QVDFilmPage, UIScrollView)
  static Ref<QVDFilmPage> pageFor(const Ref<UIViewController>& screen);  // which shows it
  void dealloc() override;
  ACCESSORS(Ref<QVDMovie>, movie, setMovie)
  void didMoveToWindow() override;
  void layoutSubviews() override;

  bool isShown() const override { return bool(window()); }
  void askForMore() override;
  void feedHasChanged() override { showRelated(); }
  void takeOverSource(const Ref<QWFeedSource>& source) override { related_ = source; }

 private:
  template <class V>
  Ref<V> part(const char* name);
  Ref<QVDMovie> record() const;
  void bindButtons();
  void followApplication();

  void show();
  void showOffers();
  void showText(const char* label, const String& text);
  String note() const;

  String detailsContext() const { return format("<%p>_details", this); }
  void ask();
  void askForDetails();
  void followAnswer(const Ref<NSError>& error);
  void askForPartner();
  void followRelated(const Ref<QWFeedSource>& source);
  void leaveRelated();
  void showRelated();

  Weak<UIViewController> screen_;
  Ref<QVDMovie> movie_;
  Ref<FilmDownloadFollower> download_;
  std::vector<FilmAction> actions_;
  Ref<QVDPartner> partner_;
  Ref<QWFeedSource> related_;
  Ref<QVDFeedFollower> follower_;
  Array shownRelated_;
  bool lacksDetails_ = false;  // though they were asked for
  CGFloat pictureHeight_ = 0;  // as the sheet says
};
