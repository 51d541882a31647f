#include <QApplication>
#include <cstdio>
#include <cstring>

#include "benchmarks/Comparison.h"

namespace {

struct Row {
  std::string name;
  std::function<void(Run&)> ours, peer;
  std::function<double()> oursFigure, peerFigure;
  double things = 1;
};
auto& rows() {
  static auto& all = *new std::vector<Row>;
  return all;
}

// Keeps the best time of each benchmark and stays quiet.
class Best : public benchmark::BenchmarkReporter {
 public:
  bool ReportContext(const Context&) override { return true; }
  void ReportRuns(const std::vector<Run>& runs) override {
    for (auto& run : runs)
      if (run.run_type == Run::RT_Iteration) {
        auto [time, isNew] = times.emplace(run.run_name.function_name, run.GetAdjustedRealTime());
        if (!isNew) time->second = std::min(time->second, run.GetAdjustedRealTime());
      }
  }
  std::map<std::string, double> times;
};

}  // namespace

bool compare(const std::string& name, std::function<void(Run&)> ours, std::function<void(Run&)> peer, double things) {
  rows().push_back({name, ours, peer, {}, {}, things});
  return true;
}
bool compareFigures(const std::string& name, std::function<double()> ours, std::function<double()> peer) {
  rows().push_back({name, {}, {}, ours, peer});
  return true;
}

// ./bench takes parts of names to measure only the rows that have one.
int main(int count, char** words) {
  QApplication qt(count, words);
  auto wanted = [&](const Row& row) {
    for (int i = 1; i < count; ++i)
      if (strstr(row.name.c_str(), words[i])) return true;
    return count == 1;
  };
  for (auto& row : rows())
    if (row.ours && wanted(row))
      for (bool peer : {false, true})
        benchmark::RegisterBenchmark((row.name + (peer ? "/peer" : "/ours")).c_str(), peer ? row.peer : row.ours)
            ->MinTime(0.05)
            ->Repetitions(5);
  int none = 1;
  benchmark::Initialize(&none, words);
  Best best;
  benchmark::RunSpecifiedBenchmarks(&best);

  printf("%-26s %14s %14s %8s\n", "name", "ours", "peer", "ratio");
  for (auto& row : rows())
    if (wanted(row)) {
      double ours = row.ours ? best.times[row.name + "/ours"] / row.things : row.oursFigure();
      double peer = row.ours ? best.times[row.name + "/peer"] / row.things : row.peerFigure();
      printf("%-26s %14.1f %14.1f %8.2f\n", row.name.c_str(), ours, peer, ours / peer);
    }
}
