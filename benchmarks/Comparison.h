// One row of the benchmarks: our way of doing a thing against a peer's, both measured in the same run.
//
//   static const bool row = compare("property-set", [](Run& run) { for (auto _ : run) movie->setYear(1); }, ...);
#pragma once
#include <benchmark/benchmark.h>

#include <functional>
#include <string>

using Run = benchmark::State;

// A work whose one pass handles many things is divided by their number: the row tells the time of one.
bool compare(const std::string& name, std::function<void(Run&)> ours, std::function<void(Run&)> peer,
             double things = 1);
// Where no clock measures it: two numbers that the row shows as they are.
bool compareFigures(const std::string& name, std::function<double()> ours, std::function<double()> peer);
