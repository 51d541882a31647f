#include "app/Classes/FilmScreens.h"

#include "platform/Runtime/Values/Format.h"

void openFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>&,
              const QVDGridTableViewController::FeedSourceCreationBlock&) {
  NSLog("No page shows %@ yet", film->title());
}
void playFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>&) { NSLog("Nothing plays %@ yet", film->title()); }
void playTrailer(const Ref<QVDMovie>& film, const Ref<UIViewController>& from) { playFilm(film, from); }
