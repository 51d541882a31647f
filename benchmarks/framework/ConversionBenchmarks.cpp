// Compares setting an integer property by its name, to a number given as text, with Qt's properties.
#include <QObject>
#include <QVariant>

#include "benchmarks/Comparison.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"

class QtRecord : public QObject {
  Q_OBJECT
  Q_PROPERTY(int year READ year WRITE setYear)
 public:
  int year() const { return year_; }
  void setYear(int year) { year_ = year; }

 private:
  int year_ = 0;
};

namespace {

class Form : public NSObject {
  OBJECT(Form, NSObject)
  PROPERTY(int, year, setYear)
};
IMPLEMENT(Form)

const bool row = compare(
    "convert",
    [](Run& run) {
      auto record = make<Form>();
      Object texts[] = {"1960", "1961"};
      int i = 0;
      for (auto _ : run) transformInProperty(texts[++i & 1], make<QWProperty>(record, "year"));
    },
    [](Run& run) {
      QtRecord record;
      QVariant texts[] = {QString("1960"), QString("1961")};
      int i = 0;
      for (auto _ : run) record.setProperty("year", texts[++i & 1]);
    });

}  // namespace

#include "ConversionBenchmarks.moc"
