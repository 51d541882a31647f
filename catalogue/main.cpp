// Runs a program together with a catalogue: catalogue RESOURCES PROGRAM ARGUMENT... The program gets a copy of the
// bundle RESOURCES that is configured for this catalogue. If the arguments name another bundle with --bundle, that one
// is copied instead, or used as it is if it is configured for another catalogue. The catalogue ends when the program
// does.
#include <pwd.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/stat.h>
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

// All catalogues of a user share this file, so they have the same members. Other users must not be able to open its
// folder: they could lock it, so that no member could log in.
static std::string membersFile() {
  auto data = getenv("XDG_DATA_HOME");
  auto parent = data && *data ? std::string(data) : homeOfUser() + "/.local/share";
  auto folder = parent + "/films-catalogue";
  std::error_code ignored;  // if there is no folder, the catalogue reports that it can't save its members
  std::filesystem::create_directories(parent, ignored);
  mkdir(folder.c_str(), 0700);
  chmod(folder.c_str(), 0700);  // earlier versions let other users open it
  return folder + "/members";
}

// Returns the folder after the last --bundle option, which is the one that the program uses.
static char*& lastBundle(std::vector<char*>& arguments) {
  size_t last = 0;
  for (size_t i = 1; i + 2 < arguments.size(); ++i)
    if (!strcmp(arguments[i], "--bundle")) last = i + 1;
  return arguments[last];
}

namespace {

// A temporary folder for the program's bundle.
struct Bundle {
  Bundle() {
    std::error_code missing;
    auto temporary = std::filesystem::temp_directory_path(missing);
    folder = ((missing ? "/tmp" : temporary) / "films-XXXXXX").string();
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
  // Makes this thread Qt's main thread. Otherwise that would be the first thread that draws a picture, and once it had
  // ended, Qt would print a warning for each further picture.
  QThread::currentThread();
  Bundle bundle;
  Catalogue catalogue(Catalogue::usualPort, membersFile());
  std::vector<char*> arguments{argv[2], const_cast<char*>("--bundle"), argv[1]};
  arguments.insert(arguments.end(), argv + 3, argv + argc + 1);  // with the null pointer that ends `argv`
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
