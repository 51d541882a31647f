// The page of a film on a phone.
#pragma once
#include "app/Classes/Records/QVDMovie.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

class QVDFilmPage;

class QVDiPhoneMovieViewController : public QWViewController {
  OBJECT(QVDiPhoneMovieViewController, QWViewController)
  void init(const Ref<QVDMovie>& movie);
  Ref<QVDMovie> movie() const { return movie_; }
  void loadView() override;

 private:
  Ref<QVDMovie> movie_;
};
