// Runs a program with a catalogue beside it: catalogue RESOURCES PROGRAM ARGUMENT... The program is given a bundle like
// the one of that folder, which leads it here. The catalogue ends when the program does.
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <memory>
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

// On the same ports each time, so that addresses that the program has kept still lead here. A second catalogue beside
// it has others, and knows its members only while it runs.
static std::unique_ptr<Catalogue> openCatalogue() {
  auto data = getenv("XDG_DATA_HOME"), home = getenv("HOME");
  auto folder = data && *data ? std::string(data) : std::string(home ? home : ".") + "/.local/share";
  try {
    return std::make_unique<Catalogue>(Catalogue::usualPort, Catalogue::usualPlainPort,
                                       folder + "/films-catalogue/members");
  } catch (const std::system_error&) {
    return std::make_unique<Catalogue>();
  }
}

int main(int argc, char** argv) {
  if (argc < 3) {
    fprintf(stderr, "Usage: catalogue RESOURCES PROGRAM ARGUMENT...\n");
    return 2;
  }
  auto folder = (std::filesystem::temp_directory_path() / "films-XXXXXX").string();
  if (!mkdtemp(folder.data())) return perror("catalogue"), 1;
  int status;
  {
    auto catalogue = openCatalogue();
    catalogue->writeBundle(argv[1], folder);
    std::vector<char*> arguments{argv[2], const_cast<char*>("--bundle"), folder.data()};
    arguments.insert(arguments.end(), argv + 3, argv + argc + 1);  // with the empty one at their end
    status = run(arguments.data());
  }
  std::filesystem::remove_all(folder);
  return status;
}
