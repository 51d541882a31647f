// Runs a program with a catalogue beside it: catalogue RESOURCES PROGRAM ARGUMENT... The program is given a bundle like
// the one of that folder, which leads it here. If the arguments name another bundle, it is used instead, and leads here
// unless it is configured for another catalogue. The catalogue ends when the program does.
#include <pwd.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QThread>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>
#include <system_error>

#include "catalogue/Catalogue.h"

static pid_t program;

static int run(char** arguments) {
  auto parent = getpid();
  program = fork();
  if (!program) {
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    if (getppid() == parent) execv(arguments[0], arguments);
    perror(arguments[0]);
    _exit(127);
  }
  for (int end : {SIGINT, SIGTERM, SIGHUP}) signal(end, [](int signal) { kill(program, signal); });
  int status = 0;
  while (waitpid(program, &status, 0) < 0 && errno == EINTR) {
  }
  return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

static std::string homeOfUser() {
  if (auto home = getenv("HOME"); home && *home) return home;
  auto user = getpwuid(getuid());
  return user ? user->pw_dir : "/";
}

// Several catalogues at once have the same members.
static std::string membersFile() {
  auto data = getenv("XDG_DATA_HOME");
  auto folder = data && *data ? std::string(data) : homeOfUser() + "/.local/share";
  return folder + "/films-catalogue/members";
}

// Returns the folder after the last option --bundle, which is the one that the program uses.
static char*& lastBundle(std::vector<char*>& arguments) {
  size_t last = 0;
  for (size_t i = 1; i + 2 < arguments.size(); ++i)
    if (!strcmp(arguments[i], "--bundle")) last = i + 1;
  return arguments[last];
}

namespace {

// The program's, for as long as it runs.
struct Bundle {
  Bundle() {
    std::error_code missing;
    auto place = std::filesystem::temp_directory_path(missing);
    folder = ((missing ? "/tmp" : place) / "films-XXXXXX").string();
    if (!mkdtemp(folder.data())) throw std::system_error(errno, std::generic_category(), folder);
  }
  ~Bundle() {
    std::error_code none;
    std::filesystem::remove_all(folder, none);
  }

  std::string folder;
};

}  // namespace

int main(int argc, char** argv) try {
  if (argc < 3) {
    fprintf(stderr, "Usage: catalogue RESOURCES PROGRAM ARGUMENT...\n");
    return 2;
  }
  // Qt takes the first thread that it sees for the main one, and complains of each picture once that one has ended.
  QThread::currentThread();
  Bundle bundle;
  Catalogue catalogue(Catalogue::usualPort, membersFile());
  std::vector<char*> arguments{argv[2], const_cast<char*>("--bundle"), argv[1]};
  arguments.insert(arguments.end(), argv + 3, argv + argc + 1);  // with the empty one at their end
  auto& resources = lastBundle(arguments);
  if (Catalogue::isNamedBy(resources)) {
    catalogue.writeBundle(resources, bundle.folder);
    resources = bundle.folder.data();
  }
  return run(arguments.data());
} catch (const std::exception& fault) {
  fprintf(stderr, "The catalogue can't start: %s\n", fault.what());
  return 1;
}
