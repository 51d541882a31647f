// Adds a row to the benchmarks: our way of doing something against a peer's, both measured in the same run.
//
//   static const bool row = compare("property-set", [](Run& run) { for (auto _ : run) movie->setYear(1); }, ...);
#pragma once
#include <benchmark/benchmark.h>

#include <functional>
#include <string>

using Run = benchmark::State;

// `items` is the number of items that one pass of `run` handles. Times are divided by it, so the row shows the time
// for one item.
bool compare(const std::string& name, std::function<void(Run&)> ours, std::function<void(Run&)> peer, double items = 1);
// Compares two figures that aren't times, such as the memory in use. The row shows them unchanged.
bool compareFigures(const std::string& name, std::function<double()> ours, std::function<double()> peer);
