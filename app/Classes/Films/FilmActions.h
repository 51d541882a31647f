// What the viewer can do with a film just now: the same on both devices.
#pragma once
#include <vector>

#include "app/Classes/Records/QVDMovie.h"

class UIViewController;

struct FilmAction {
  using Perform = void (*)(const Ref<QVDMovie>& film, const Ref<UIViewController>& screen);
  const char* button;  // of a film's page
  const char *title, *icon;
  Perform perform;
  bool isFor(const std::string& name) const { return button == name; }
};
// The film is the record that is played: the library's own where it is downloaded.
std::vector<FilmAction> actionsFor(const Ref<QVDMovie>& film);

bool hasStream(const Ref<QVDMovie>& film);
bool hasToBeRented(const Ref<QVDMovie>& film);  // before this viewer may watch it
