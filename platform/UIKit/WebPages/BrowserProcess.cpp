#include "platform/UIKit/WebPages/BrowserProcess.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <thread>
#include <vector>

#include "platform/Runtime/Log.h"

// The keeper is a shell script that outlives this program, to end the browser and remove its home folder. Its standard
// input is a pipe to which nothing is written. Reading from it returns when this program has ended or closed the pipe.
static constexpr char keeper[] = R"sh(
export HOME="${PRIVATE_HOME:?}" TMPDIR="$PRIVATE_HOME"
unset XDG_CONFIG_HOME XDG_CACHE_HOME XDG_DATA_HOME
store=$HOME/.pki/nssdb
mkdir -p "$store"
chromium-headless-shell --version >"$HOME/version" &  # while certificates are stored, which takes as long
# Each certificate follows a line with its trust.
(cd "$HOME" && awk '
  /,/ { close(file); file = ++n ".pem"; print "-A -n " n " -t " $0 " -i " file > "commands"; next }
  { print > file }' <&5 && [ -e commands ] && certutil -d "sql:$store" -B -i commands)
wait
read -r product version <"$HOME/version"

set -- "$@" "--user-agent=$(printf "$NAME" "${version%%.*}")"
[ "$(id -u)" != 0 ] || set -- "$@" --no-sandbox  # the sandbox doesn't work for root
setsid chromium-headless-shell "$@" --user-data-dir="$HOME/profile" </dev/null 5<&- &
browser=$!
exec 3<&- 4<&- 5<&-
read -r end
kill -s KILL -- "-$browser"
wait "$browser"
for again in 1 2 3 4 5; do rm -rf "$HOME" && break || sleep 0.2; done
)sh";

// Sites look for the words "Tablet" and "Mobile" in the user agent. They reject browsers that call themselves headless,
// as this one would.
static std::string userAgentFor(const BrowserProcess::Device& device) {
  return std::string("Mozilla/5.0 (Linux; ") + (device.isTablet ? "Tablet" : "Phone") +
         ") AppleWebKit/537.36 (KHTML, like Gecko) Chrome/%s.0.0.0 " + (device.isTablet ? "" : "Mobile ") +
         "Safari/537.36";
}

// Returns a file in memory, since a long list of certificates fits neither into a variable nor into a pipe.
static int writeToMemory(const BrowserAuthorities& authorities) {
  std::string text;
  for (auto& each : authorities.trusted) text += "CP,,\n" + each;  // an authority, or a server itself
  for (auto& each : authorities.refused) text += "p,p,p\n" + each;
  int file = memfd_create("authorities", MFD_CLOEXEC);
  if (file >= 0 && pwrite(file, text.data(), text.size(), 0) != ssize_t(text.size()))
    logLine("The browser that shows web pages doesn't know all certificate authorities.");
  return file;
}
// Moves a file descriptor above those that the browser expects for its own files.
static int moveUp(int file) {
  int moved = fcntl(file, F_DUPFD_CLOEXEC, 10);
  close(file);
  return moved;
}

// The browser creates a socket in this folder, and the path of a socket must be short.
static std::string makeHome() {
  constexpr size_t maxLength = 40;
  std::error_code missing;
  auto folder = std::filesystem::temp_directory_path(missing).string();
  auto home = (missing || folder.size() > maxLength ? "/tmp" : folder) + "/web-pages-XXXXXX";
  if (mkdtemp(home.data())) return home;
  logLine("The browser that shows web pages can't create a folder for its files.");
  return "";
}

BrowserProcess::BrowserProcess(const Servers& servers, const Device& device, double scale) : home_(makeHome()) {
  std::string rules;
  for (auto& [host, address] : servers.hostOverrides)
    rules += (rules.empty() ? "MAP " : ",MAP ") + host + " " + address;
  std::vector<std::string> command{
      "sh", "-c", keeper, "sh", "--remote-debugging-pipe", "--disable-gpu", "--hide-scrollbars",
      "--disable-features=BackForwardCache,OverscrollHistoryNavigation,"  // no page is restored from memory, and swipes
                                                                          // don't go back
      "AudioServiceOutOfProcess,"      // a separate process for sound would delay the start of a film
      "IgnoreDuplicateNavs,"           // otherwise requesting a page again while it loads causes no event
      "DeferRendererTasksAfterInput",  // otherwise timers, with which some pages format digits, are delayed after each
                                       // key
      "--disable-site-isolation-trials",  // a frame with a process of its own would get none of our scripts
      "--disable-blink-features=AutomationControlled",  // sites check for automation, but a person uses this browser
      "--blink-settings=fullscreenSupported=false",     // full screen would change the window's size
      "--autoplay-policy=no-user-gesture-required", "--accept-lang=" + device.languages,
      "--host-resolver-rules=" + rules, "--proxy-server=" + servers.proxies.servers,
      "--proxy-bypass-list=" + servers.proxies.exceptions,
      "--force-device-scale-factor=" + std::to_string(scale)};  // otherwise images have a scale of 1
  std::vector<char*> arguments, variables;
  for (auto& argument : command) arguments.push_back(argument.data());
  arguments.push_back(nullptr);
  auto name = "NAME=" + userAgentFor(device), home = "PRIVATE_HOME=" + home_;
  for (auto variable = environ; *variable; ++variable) variables.push_back(*variable);
  variables.insert(variables.end(), {name.data(), home.data(), nullptr});

  int pipe[2], keeperPipe[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, pipe)) pipe[0] = pipe[1] = -1;
  pipe_ = pipe[0];
  int browserPipe = moveUp(pipe[1]), authorities = moveUp(writeToMemory(servers.authorities));
  if (pipe2(keeperPipe, O_CLOEXEC)) keeperPipe[0] = keeperPipe[1] = -1;
  keeperInput_ = keeperPipe[1];

  posix_spawn_file_actions_t files;
  posix_spawnattr_t attributes;
  posix_spawn_file_actions_init(&files);
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setflags(
      &attributes,
      POSIX_SPAWN_SETSID);  // signals from the terminal that end this program don't reach the keeper
  posix_spawn_file_actions_adddup2(&files, keeperPipe[0], 0);
  posix_spawn_file_actions_addopen(&files, 1, "/dev/null", O_WRONLY, 0);
  posix_spawn_file_actions_addopen(&files, 2, "/dev/null", O_WRONLY, 0);
  posix_spawn_file_actions_adddup2(&files, browserPipe, 3);
  posix_spawn_file_actions_adddup2(&files, browserPipe, 4);
  posix_spawn_file_actions_adddup2(&files, authorities, 5);
  bool hasAll = browserPipe >= 0 && authorities >= 0 && keeperInput_ >= 0;
  if (!hasAll || posix_spawn(&keeper_, "/bin/sh", &files, &attributes, arguments.data(), variables.data()))
    logLine("The browser that shows web pages can't be started.");
  posix_spawn_file_actions_destroy(&files);
  posix_spawnattr_destroy(&attributes);
  for (int file : {browserPipe, authorities})
    if (file >= 0) close(file);
  if (keeperPipe[0] >= 0) close(keeperPipe[0]);
}

BrowserProcess::~BrowserProcess() {
  if (keeperInput_ >= 0) close(keeperInput_);
  if (pipe_ >= 0) close(pipe_);
  if (keeper_ > 0) std::thread([keeper = keeper_] { waitpid(keeper, nullptr, 0); }).detach();
}

void BrowserProcess::write(std::string_view message) const {
  while (!message.empty()) {
    auto sent = send(pipe_, message.data(), message.size(), MSG_NOSIGNAL);
    if (sent < 0 && errno == EINTR) continue;
    if (sent < 0) return;  // the browser has ended, which `read` reports
    message.remove_prefix(size_t(sent));
  }
}

// Each message ends with a null character.
bool BrowserProcess::read(std::string& message) {
  for (size_t searched = 0;;) {
    auto end = received_.find('\0', searched);
    if (end != received_.npos) {
      message = received_.substr(0, end);
      received_.erase(0, end + 1);
      return true;
    }
    searched = received_.size();
    constexpr size_t maxSize = 1 << 18;
    received_.resize(searched + maxSize);
    auto count = recv(pipe_, received_.data() + searched, maxSize, 0);
    received_.resize(searched + size_t(std::max<ssize_t>(count, 0)));
    if (count == 0 || (count < 0 && errno != EINTR)) return false;
  }
}
void BrowserProcess::stopReading() const { shutdown(pipe_, SHUT_RDWR); }
