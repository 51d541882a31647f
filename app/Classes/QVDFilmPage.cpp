#include "app/Classes/QVDFilmPage.h"

#include "app/Classes/FilmScreens.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/UI/Public/Views/QWImageView.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QVDFilmPage)

Ref<QVDFilmPage> QVDFilmPage::pageFor(const Ref<UIViewController>& screen) {
  auto page = as<QVDFilmPage>(inflateViewFromStyleWithId("FilmPage"));
  page->screen_ = screen;
  page->bindButtons();
  return page;
}
template <class V>
Ref<V> QVDFilmPage::named(const char* name) {
  return as<V>(viewWithName(this, name));
}

Ref<QVDMovie> QVDFilmPage::movie() const { return movie_; }
void QVDFilmPage::setMovie(Ref<QVDMovie> movie) {
  write<Retain>(movie_, movie, "movie");
  showTexts();
  named<QWImageView>("still")->setImageURL(movie ? movie->bigThumbnailURL()->url() : nullptr);
}
void QVDFilmPage::showTexts() {
  if (!movie_) return;
  for (auto& [name, text] : {std::pair{"title", movie_->title()},
                             {"about", movie_->yearAndDuration()},
                             {"story", movie_->summary()},
                             {"credits", movie_->director()}})
    named<UILabel>(name)->setText(text);
}
void QVDFilmPage::bindButtons() {
  for (auto& [name, title, play] :
       {std::tuple{"watch", "Watch", &playFilm}, std::tuple{"trailer", "Trailer", &playTrailer}}) {
    auto button = named<UIButton>(name);
    button->setTitleForState(QWLocalizedStringWithString(title), UIControlStateNormal);
    bindEventWithBlock(button, UIControlEventTouchUpInside, [this, play = play] { play(movie_, screen_.get()); });
  }
}
