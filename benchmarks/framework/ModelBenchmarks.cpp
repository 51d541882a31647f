// Compares records and collections with Qt's objects and lists.
#include <mimalloc.h>

#include <QObject>
#include <QStandardItemModel>

#include "benchmarks/Comparison.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWFilteredCollection.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "platform/Foundation/Text/NSPredicate.h"

class QtTitled : public QObject {
  Q_OBJECT
 public:
  void setTitle(const QString& title) {
    if (title == title_) return;
    title_ = title;
    emit titleChanged(title);
  }
 signals:
  void titleChanged(const QString& title);

 private:
  QString title_;
};
class QtTwenty : public QObject {
  Q_OBJECT
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString summary MEMBER summary)
  Q_PROPERTY(QString director MEMBER director)
  Q_PROPERTY(QString country MEMBER country)
  Q_PROPERTY(QString language MEMBER language)
  Q_PROPERTY(QString genre MEMBER genre)
  Q_PROPERTY(QString poster MEMBER poster)
  Q_PROPERTY(QString trailer MEMBER trailer)
  Q_PROPERTY(QString channel MEMBER channel)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(double year MEMBER year)
  Q_PROPERTY(double duration MEMBER duration)
  Q_PROPERTY(double rating MEMBER rating)
  Q_PROPERTY(double price MEMBER price)
  Q_PROPERTY(double views MEMBER views)
  Q_PROPERTY(double width MEMBER width)
  Q_PROPERTY(double height MEMBER height)
  Q_PROPERTY(double age MEMBER age)
  Q_PROPERTY(double order MEMBER order)
  Q_PROPERTY(double progress MEMBER progress)
 public:
  QString title, summary, director, country, language, genre, poster, trailer, channel, label;
  double year = 0, duration = 0, rating = 0, price = 0, views = 0, width = 0, height = 0, age = 0, order = 0,
         progress = 0;
};

namespace {

class Record : public QWObject {
  OBJECT(Record, QWObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, summary, setSummary, Copy)
  PROPERTY(String, director, setDirector, Copy)
  PROPERTY(String, country, setCountry, Copy)
  PROPERTY(String, language, setLanguage, Copy)
  PROPERTY(String, genre, setGenre, Copy)
  PROPERTY(String, poster, setPoster, Copy)
  PROPERTY(String, trailer, setTrailer, Copy)
  PROPERTY(String, channel, setChannel, Copy)
  PROPERTY(String, label, setLabel, Copy)
  PROPERTY(double, year, setYear)
  PROPERTY(double, duration, setDuration)
  PROPERTY(double, rating, setRating)
  PROPERTY(double, price, setPrice)
  PROPERTY(double, views, setViews)
  PROPERTY(double, width, setWidth)
  PROPERTY(double, height, setHeight)
  PROPERTY(double, age, setAge)
  PROPERTY(double, order, setOrder)
  PROPERTY(double, progress, setProgress)
};
IMPLEMENT(Record)

class ShortRecord : public QWObject {
  OBJECT(ShortRecord, QWObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, director, setDirector, Copy)
  PROPERTY(double, year, setYear)
  PROPERTY(double, rating, setRating)
};
IMPLEMENT(ShortRecord)

class Listener : public NSObject {
  OBJECT(Listener, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    ++changes;
  }
  long changes = 0;
};
IMPLEMENT(Listener)

constexpr int filmCount = 100'000;

std::vector<Object> films(int count) {
  std::vector<Object> all;
  for (int i = 0; i < count; ++i) {
    auto film = make<ShortRecord>();
    film->setTitle("Film " + std::to_string(i));
    film->setDirector("Director " + std::to_string(i));
    film->setYear(i);
    film->setRating(i % 10);
    all.push_back(film);
  }
  return all;
}

// Measures only `work`. The timer is paused while its data is prepared and destroyed.
template <class Prepare, class Work>
void measurePasses(Run& run, Prepare prepare, Work work) {
  for (auto _ : run) {
    run.PauseTiming();
    auto prepared = prepare();
    run.ResumeTiming();
    work(prepared);
    run.PauseTiming();
    { auto done = std::move(prepared); }
    run.ResumeTiming();
  }
}

void insertOneByOne(Run& run, int count) {
  std::vector<Object> all;
  for (int i = 0; i < count; ++i) all.push_back(make<ShortRecord>());
  auto listener = make<Listener>();
  measurePasses(
      run,
      [&] {
        auto collection = make<QWArrayCollection>();
        collection->addObserver(listener);
        return collection;
      },
      [&](auto& collection) {
        for (auto& film : all) collection->addObject(film);
      });
}
void insertIntoModel(Run& run) {
  struct Pass {
    std::unique_ptr<QStandardItemModel> model = std::make_unique<QStandardItemModel>();
    std::vector<QStandardItem*> items;
  };
  long changes = 0;
  measurePasses(
      run,
      [&] {
        Pass pass;
        QObject::connect(pass.model.get(), &QAbstractItemModel::rowsInserted, [&] { ++changes; });
        for (int i = 0; i < filmCount; ++i) pass.items.push_back(new QStandardItem);
        return pass;
      },
      [](auto& pass) {
        for (auto item : pass.items) pass.model->appendRow(item);
      });
}

const Object& addedFilm() {
  static const Object film = films(2)[1];
  return film;
}
bool isLiked(const Object& film) { return static_cast<ShortRecord*>(film.root())->rating() >= 5; }

void insertIntoFiltered(Run& run) {
  auto source = make<QWArrayCollection>(make<NSArray>(films(filmCount)));
  auto view = make<QWFilteredCollection>(source, NSPredicate::predicateWithBlock(isLiked));
  for (auto _ : run) {
    source->addObject(addedFilm());
    run.PauseTiming();
    source->removeObjectAtIndex(filmCount);
    run.ResumeTiming();
  }
}
void filterAgain(Run& run) {
  auto all = films(filmCount);
  std::vector<Object> shown;
  std::copy_if(all.begin(), all.end(), std::back_inserter(shown), isLiked);
  for (auto _ : run) {
    std::vector<Object> filtered;
    std::copy_if(all.begin(), all.end(), std::back_inserter(filtered), isLiked);
    benchmark::DoNotOptimize(filtered == shown);
  }
}

void changeBound(Run& run) {
  auto film = make<ShortRecord>();
  String titles[] = {"Alba", "Notte"};
  long changes = 0;
  beginBindingsContext("benchmark");
  bindWithBlock(film, "title", [&](auto&) { ++changes; });
  endBindingsContext();
  int i = 0;
  for (auto _ : run) film->setTitle(titles[++i & 1]);
  removeAllBindingsForContext("benchmark");
}
void changeConnected(Run& run) {
  QtTitled film;
  QString titles[] = {"Alba", "Notte"};
  long changes = 0;
  QObject::connect(&film, &QtTitled::titleChanged, [&](auto&) { ++changes; });
  int i = 0;
  for (auto _ : run) film.setTitle(titles[++i & 1]);
}

size_t heapInUse() {
  size_t bytes = 0;
  auto add = [](const mi_heap_t*, const mi_heap_area_t* area, void*, size_t, void* bytes) {
    *static_cast<size_t*>(bytes) += area->used * area->block_size;
    return true;
  };
  mi_heap_visit_blocks(mi_heap_get_default(), false, add, &bytes);
  return bytes;
}
double heapOfCollection() {
  auto before = heapInUse();
  auto collection = make<QWArrayCollection>();
  for (auto& film : films(filmCount)) collection->addObject(film);
  return double(heapInUse() - before) / (1 << 20);
}

const bool rows[] = {
    compare(
        "collection-insert", [](Run& run) { insertOneByOne(run, filmCount); }, insertIntoModel, filmCount),
    compare(
        "collection-insert-twice", [](Run& run) { insertOneByOne(run, 2 * filmCount); },
        [](Run& run) { insertOneByOne(run, filmCount); }, filmCount),
    compare("collection-filter", insertIntoFiltered, filterAgain),
    compare("binding", changeBound, changeConnected),
    compare(
        "model-make",
        [](Run& run) {
          for (auto _ : run) benchmark::DoNotOptimize(make<Record>().get());
        },
        [](Run& run) {
          for (auto _ : run) benchmark::DoNotOptimize(std::make_unique<QtTwenty>().get());
        }),
    compareFigures("collection-memory", heapOfCollection, [] { return 64.0; }),
};

}  // namespace

#include "ModelBenchmarks.moc"
