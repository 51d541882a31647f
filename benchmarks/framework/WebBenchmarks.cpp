// Compares web requests and downloads with using libcurl directly. A server in this process answers both.
#include <curl/curl.h>
#include <fcntl.h>
#include <unistd.h>

#include <fstream>

#include "benchmarks/Comparison.h"
#include "catalogue/HTTPServer.h"
#include "framework/Classes/Network/QWWebRequestManager.h"
#include "tests/Folder.h"

namespace {

// One server answers "/page" with a short JSON list and other paths with a film of 200 MB. Our
// side schedules requests and turns the main run loop until their callbacks have counted up; the
// other side drives a libcurl multi handle through `Transfers`. Pages are timed in batches of
// 1,000, where the libcurl side keeps ten open at a time. The two film functions serve twice:
// `film` times them and `growth` measures their memory.
constexpr int requests = 1000, parallelRequests = 10;
constexpr size_t filmLength = 200 << 20;

const HTTPServer& server() {
  // The list is at least 2,000 bytes long before the brackets are added, which is the length
  // `theirPages` checks for.
  static const auto page = [] {
    std::string films;
    for (int i = 0; films.size() < 2000; ++i)
      films += (i ? "," : "") + ("{\"title\":\"Film " + std::to_string(i)) + "\",\"year\":1960}";
    return "[" + films + "]";
  }();
  static const std::string part(1 << 20, 'x');
  // The server is never destroyed, so it can answer until the process ends.
  static auto& one = *new HTTPServer([](HTTPExchange& exchange) {
    if (exchange.request.path == "/page") return exchange.answer(200, page, "Content-Type: application/json\r\n");
    exchange.head(200, "Content-Length: " + std::to_string(filmLength) + "\r\n");
    // The film's length must be a multiple of the part's, or more bytes would be sent than
    // announced. Here it is exactly 200 parts. The loop ends early when the client has gone.
    for (size_t sent = 0; sent < filmLength && exchange.isOpen(); sent += part.size()) exchange.send(part);
  });
  return one;
}

// ---- ours

void await(const int& completions, int count) {
  while (completions < count) NSRunLoop::mainRunLoop()->runModeBeforeDate(NSDefaultRunLoopMode, make<NSDate>(1e12));
}

void ourPages(Run& run) {
  NetworkReachability::setStatus(ReachableViaWiFi);
  auto url = NSURL::URLWithString(server().address("/page"));
  for (auto _ : run) {
    int completions = 0, lists = 0;
    // All requests are scheduled before the run loop turns. The callbacks refer to local counters,
    // so the function must wait for every one of them. A failed request also completes, but only a
    // parsed list counts in `lists`.
    for (int i = 0; i < requests; ++i)
      QWWebRequest::scheduledRequest(url,
                                     [&](auto& value, auto&, auto&) { ++completions, lists += is<NSArray>(value); });
    await(completions, requests);
    if (lists != requests) return run.SkipWithError("a page is missing");
  }
}

void ourFilm(const String& file) {
  NetworkReachability::setStatus(ReachableViaWiFi);
  int completions = 0;
  // Removes the film of the previous iteration. The first time there is none, and the failure is
  // ignored.
  unlink(file->utf8().c_str());
  auto url = NSURL::URLWithString(server().address("/film"));
  QWWebRequest::scheduledRequest(url, nullptr, file, [&](auto&, auto&, auto&) { ++completions; });
  await(completions, 1);
}

// ---- libcurl's

class Transfers {
 public:
  // Frees the multi handle only. `run` removes and frees the single transfers, so it must have
  // finished after the last `get`.
  ~Transfers() { curl_multi_cleanup(all_); }
  // Only queues the transfer; nothing is sent until `run`. The target must stay valid until the
  // transfer has ended, while libcurl copies the address.
  void get(const std::string& address, curl_write_callback write, void* target) {
    auto transfer = curl_easy_init();
    curl_easy_setopt(transfer, CURLOPT_URL, address.c_str());
    curl_easy_setopt(transfer, CURLOPT_WRITEFUNCTION, write);
    curl_easy_setopt(transfer, CURLOPT_WRITEDATA, target);
    curl_easy_setopt(transfer, CURLOPT_BUFFERSIZE, 128 * 1024L);
    curl_multi_add_handle(all_, transfer);
    ++open_;
  }
  // Loops on `open_` instead of libcurl's count, because `onEnd` may add transfers. If the last
  // running one ends and starts another, `running` is 0 but `open_` is 1, so the loop goes on.
  void run(std::function<void()> onEnd) {
    for (int running, left; open_;) {
      curl_multi_perform(all_, &running);
      while (auto message = curl_multi_info_read(all_, &left)) {
        // The message is no longer valid once its handle is removed, so the handle is copied
        // first.
        auto transfer = message->easy_handle;
        curl_multi_remove_handle(all_, transfer);
        curl_easy_cleanup(transfer);
        --open_;
        onEnd();
      }
      // Waits up to a second for network activity. With nothing running there is nothing to wait
      // for, and a transfer just added by `onEnd` starts at once.
      if (running) curl_multi_poll(all_, nullptr, 0, 1000, nullptr);
    }
  }

 private:
  CURLM* all_ = curl_multi_init();
  int open_ = 0;
};

void theirPages(Run& run) {
  auto address = server().address("/page");
  for (auto _ : run) {
    Transfers transfers;
    std::vector<std::string> bodies(requests);
    int started = 0;
    // Starts one transfer, or none when all have been started. Ten calls open the first ten, and
    // each that ends starts the next, so ten stay open until the supply runs out.
    auto next = [&] {
      if (started == requests) return;
      auto appendBytes = [](char* bytes, size_t, size_t count, void* body) {
        static_cast<std::string*>(body)->append(bytes, count);
        return count;
      };
      // The vector has its full size from the start, so these pointers stay valid.
      transfers.get(address, appendBytes, &bodies[size_t(started++)]);
    };
    for (int i = 0; i < parallelRequests; ++i) next();
    transfers.run(next);
    if (bodies.back().size() < 2000) return run.SkipWithError("a page is missing");
  }
}

void theirFilm(const String& file) {
  Transfers transfers;
  int target = open(file->utf8().c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
  auto writeBytes = [](char* bytes, size_t, size_t count, void* file) {
    // libcurl aborts the transfer if the result differs from `count`. That covers a short write as
    // well as -1, which becomes a huge number here.
    return size_t(write(*static_cast<int*>(file), bytes, count));
  };
  transfers.get(server().address("/film"), writeBytes, &target);
  transfers.run([] {});
  close(target);
}

// ---- comparisons

using Download = void(const String& file);

template <Download download>
void film(Run& run) {
  Folder folder;
  auto file = folder.at("film");
  for (auto _ : run) download(file);
  // Checks the file of the last iteration, since each download replaces the one before.
  if (NSFileManager::defaultManager()->fileSizeAtPath(file) != filmLength) run.SkipWithError("the film is incomplete");
}

// A line such as "VmRSS:   51200 kB" gives 50: the text after the colon is read as a number up to
// the unit, then divided by 1024. An unknown field gives 0.
double memory(const std::string& field) {  // in MB
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);)
    if (line.starts_with(field)) return std::stod(line.substr(field.size() + 1)) / 1024;
  return 0;
}
// Returns how far the peak during the second download rises above the memory in use before it.
// With 60 MB before and a peak of 75, that is 15.
template <Download download>
double growth() {
  Folder folder;
  download(folder.at("film"));  // not measured, because it allocates memory that later downloads use again
  std::ofstream("/proc/self/clear_refs") << 5;  // resets VmHWM, the peak of the memory in use
  auto before = memory("VmRSS");
  download(folder.at("film"));
  return memory("VmHWM") - before;
}

const bool rows = compare("requests", ourPages, theirPages, requests) &&
                  compare("download", film<ourFilm>, film<theirFilm>) &&
                  compareFigures("download-memory", growth<ourFilm>, growth<theirFilm>);

}  // namespace
