// Lists what the viewer can do with a film at present: watch, rent, download it...
#pragma once
#include <vector>

#include "app/Classes/Records/QVDMovie.h"

class UIViewController;

struct FilmAction {
  using Perform = void (*)(const Ref<QVDMovie>& film, const Ref<UIViewController>& screen);
  const char* button;  // its name in the style sheet of QVDFilmPage
  const char *title, *icon;
  Perform perform;
  bool isFor(const std::string& name) const { return button == name; }
};
// For a downloaded film, pass the library's record: see QVDDocument::downloadedMovie.
std::vector<FilmAction> actionsFor(const Ref<QVDMovie>& film);

bool hasStream(const Ref<QVDMovie>& film);
bool hasToBeRented(const Ref<QVDMovie>& film);  // false if it is free, rented already, or downloaded and not expired
