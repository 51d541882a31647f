// The ways to a film from any list or page, whichever device the viewer holds.
#pragma once
#include "app/Classes/Framework/QVDGridTableViewController.h"
#include "app/Classes/Records/QVDMovie.h"

class UIViewController;

// Opens the film's page in the screen's navigation; where a list is given, its other films stand beside it. A featured
// item that is no film opens its address.
void openFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>& from,
              const QVDGridTableViewController::FeedSourceCreationBlock& list = nullptr);

// For the view of a film in a grid, whose columns can't be selected: it opens the film that it shows.
void openFilmWhenTapped(const Ref<UIView>& filmView, const Ref<UIViewController>& from,
                        const QVDGridTableViewController::FeedSourceCreationBlock& list = nullptr);

// Plays what the address holds; the film gives its title, and its captions where it is the film itself.
void playFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>& from);
void playTrailer(const Ref<QVDMovie>& film, const Ref<UIViewController>& from);
// While the finger is still on the button: what plays films takes a moment to start.
void prepareToPlay(const Ref<UIViewController>& from);

// A page of a film on a tablet, and on a phone. Their classes say so.
using FilmPageFunction = Ref<UIViewController> (*)(const Ref<QVDMovie>& film,
                                                   const QVDGridTableViewController::FeedSourceCreationBlock& list);
inline FilmPageFunction tabletPageOfFilm = nullptr, phonePageOfFilm = nullptr;
