// Opens the page of a film, or plays it, from any screen on a tablet or a phone.
#pragma once
#include "app/Classes/Framework/QVDGridTableViewController.h"
#include "app/Classes/Records/QVDMovie.h"

class UIViewController;

// Pushes the film's page onto the navigation controller of `from`. On a tablet, the viewer can swipe to the other films
// of `list`. A featured item that isn't a film opens its web page instead.
void openFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>& from,
              const QVDGridTableViewController::FeedSourceCreationBlock& list = nullptr);

// Makes a QVDFilmView open its film on a tap. Grids need this, since their columns can't be selected.
void openFilmWhenTapped(const Ref<UIView>& filmView, const Ref<UIViewController>& from,
                        const QVDGridTableViewController::FeedSourceCreationBlock& list = nullptr);

// Present QVDMoviePlayerController. A trailer has no captions.
void playFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>& from);
void playTrailer(const Ref<QVDMovie>& film, const Ref<UIViewController>& from);

// These functions create the page of a film. The page's class for each device sets its own, so that this folder doesn't
// depend on it.
using FilmPageFunction = Ref<UIViewController> (*)(const Ref<QVDMovie>& film,
                                                   const QVDGridTableViewController::FeedSourceCreationBlock& list);
inline FilmPageFunction makeTabletFilmPage = nullptr, makePhoneFilmPage = nullptr;
