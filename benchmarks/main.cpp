#include <QApplication>
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <vector>

#include "benchmarks/Comparison.h"

namespace {

struct Row {
  std::string name;
  std::function<void(Run&)> ours, peer;
  std::function<double()> oursFigure, peerFigure;
  double items = 1;
};
auto& rows() {
  static auto& all = *new std::vector<Row>;
  return all;
}

// Stores the time of the last run, and prints nothing.
class Stopwatch : public benchmark::BenchmarkReporter {
 public:
  bool ReportContext(const Context&) override { return true; }
  void ReportRuns(const std::vector<Run>& runs) override { time = runs.back().GetAdjustedRealTime(); }
  double time = 0;
};

double median(std::vector<double> values) {
  std::sort(values.begin(), values.end());
  return values[values.size() / 2];
}
void show(const std::string& name, double ours, double peer, double ratio) {
  printf("%-26s %14.1f %14.1f %8.2f\n", name.c_str(), ours, peer, ratio);
  fflush(stdout);
}

// Measures both sides alternately: other load on the machine slows both, so their ratio hardly changes.
void measure(const Row& row) {
  Stopwatch watch;
  auto time = [&](const char* whose) {
    // The library appends "/min_time:..." to each name.
    benchmark::RunSpecifiedBenchmarks(&watch, "^" + row.name + whose + "/");
    return watch.time / row.items;
  };
  std::vector<double> ours, peers, ratios;
  for (int repetition = 0; repetition < 7; ++repetition) {
    ours.push_back(time("/ours"));
    peers.push_back(time("/peer"));
    ratios.push_back(ours.back() / peers.back());
  }
  show(row.name, median(ours), median(peers), median(ratios));
}

}  // namespace

bool compare(const std::string& name, std::function<void(Run&)> ours, std::function<void(Run&)> peer, double items) {
  rows().push_back({name, ours, peer, {}, {}, items});
  return true;
}
bool compareFigures(const std::string& name, std::function<double()> ours, std::function<double()> peer) {
  rows().push_back({name, {}, {}, ours, peer});
  return true;
}

// Some peers need a QApplication. It must exist before the platform creates a QGuiApplication, which has no widgets.
static int argumentCount = 1;
static char program[] = "benchmarks", *programName[] = {program, nullptr};
[[gnu::init_priority(200)]] static QApplication qt(argumentCount, programName);

// Arguments are parts of names: only rows that contain one of them are measured.
int main(int count, char** arguments) {
  auto isSelected = [&](const Row& row) {
    for (int i = 1; i < count; ++i)
      if (strstr(row.name.c_str(), arguments[i])) return true;
    return count == 1;
  };
  for (auto& row : rows())
    if (row.ours && isSelected(row))
      for (bool peer : {false, true})
        benchmark::RegisterBenchmark((row.name + (peer ? "/peer" : "/ours")).c_str(), peer ? row.peer : row.ours)
            ->MinTime(0.05);
  int remainingArguments = 1;
  benchmark::Initialize(&remainingArguments, arguments);

  printf("%-26s %14s %14s %8s\n", "name", "ours", "peer", "ratio");
  for (auto& row : rows()) {
    if (!isSelected(row)) continue;
    if (row.ours) {
      measure(row);
    } else {
      double ours = row.oursFigure(), peer = row.peerFigure();
      show(row.name, ours, peer, ours / peer);
    }
  }
}
