// Compares reading, writing and observing properties with Qt's property system, on classes with the same properties.
#include <QObject>
#include <QVariant>

#include "benchmarks/Comparison.h"
#include "platform/Runtime/Values/Values.h"

// Each row runs the same access on a Qt object and on one of ours: setting the year directly,
// setting it while observed, and setting and reading it by name. Objects, observers and values are
// prepared before `repeat` starts the timed loop, so only the access is measured. The Qt setter
// returns early for an equal value, so the loops must pass a different value each time for the
// signal to be sent.
class QtFilm : public QObject {
  Q_OBJECT
  Q_PROPERTY(double year READ year WRITE setYear NOTIFY yearChanged)
 public:
  double year() const { return year_; }
  void setYear(double year) {
    if (year == year_) return;
    year_ = year;
    emit yearChanged(year);
  }
 signals:
  void yearChanged(double);

 private:
  double year_ = 0;
};

namespace {

// Declares the year with the same type as `QtFilm` and gets its accessors from the macro.
class Film : public NSObject {
  OBJECT(Film, NSObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(double, year, setYear)
};
IMPLEMENT(Film)

class Counter : public NSObject {
  OBJECT(Counter, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    // Does as little as possible, so that the row measures the notification and not the observer.
    // The lambda on Qt's side does the same.
    ++changes;
  }
  long changes = 0;
};
IMPLEMENT(Counter)

// Calls `work` with the object behind a volatile pointer, so that the compiler can't optimize the calls away.
template <class F, class T>
void repeat(Run& run, T& object, F work) {
  T* volatile hidden = &object;
  int i = 0;
  // The number starts at 1 and grows, so a year set from it differs from the initial 0 and from
  // the year before.
  for (auto _ : run) work(*hidden, ++i);
}

// The temporary films made in the calls to `repeat` live until it returns, so the reference it
// gets stays valid during the loop.
const bool rows[] = {
    compare(
        "property-set", [](Run& run) { repeat(run, *make<Film>(), [](Film& f, int i) { f.setYear(i); }); },
        [](Run& run) {
          QtFilm film;
          repeat(run, film, [](QtFilm& f, int i) { f.setYear(i); });
        }),
    compare(
        "property-set-observed",
        [](Run& run) {
          auto film = make<Film>();
          auto counter = make<Counter>();
          // From here on each new year reaches the counter, which is a local of the same function
          // and outlasts the loop.
          film->addObserverForKeyPathOptionsContext(counter, "year", 0);
          repeat(run, *film, [](Film& f, int i) { f.setYear(i); });
        },
        [](Run& run) {
          QtFilm film, receiver;
          long changes = 0;
          // The receiver lives in the same thread, so the lambda runs directly within `setYear`
          // and its time is included.
          QObject::connect(&film, &QtFilm::yearChanged, &receiver, [&] { ++changes; });
          repeat(run, film, [](QtFilm& f, int i) { f.setYear(i); });
        }),
    compare(
        "property-set-by-name",
        [](Run& run) {
          // Boxed before the loop, so that creating the numbers isn't timed. The lowest bit
          // alternates between them: the first call sets 2, the second 1, and so on, so each call
          // changes the year.
          Object numbers[] = {box(1.0), box(2.0)};
          repeat(run, *make<Film>(), [&](Film& f, int i) { f.setValueForKey(numbers[i & 1], "year"); });
        },
        [](Run& run) {
          QtFilm film;
          // Prepared in advance like the boxed numbers and used in the same order.
          QVariant numbers[] = {1.0, 2.0};
          repeat(run, film, [&](QtFilm& f, int i) { f.setProperty("year", numbers[i & 1]); });
        }),
    compare(
        "property-get-by-name",
        [](Run& run) {
          repeat(run, *make<Film>(), [](Film& f, int) { benchmark::DoNotOptimize(f.valueForKey("year")); });
        },
        [](Run& run) {
          QtFilm film;
          // The result is a `QVariant`, so wrapping the number is part of the measured time.
          repeat(run, film, [](QtFilm& f, int) { benchmark::DoNotOptimize(f.property("year")); });
        }),
};

}  // namespace

#include "PropertyBenchmarks.moc"
