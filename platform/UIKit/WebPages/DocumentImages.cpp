#include "platform/UIKit/WebPages/DocumentImages.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <string_view>

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/Text/Base64.h"

// Images are 1600 pixels wide, which is sharp on an upright tablet, and on a phone also when zoomed in.
static constexpr const char* command[] = {"prlimit",
                                          "--cpu=30",        // seconds
                                          "--as=400000000",  // bytes of memory
                                          "--fsize=0",       // it can't write files
                                          "--core=0",
                                          "setpriv",
                                          "--pdeathsig=KILL",  // when this program ends
                                          "pdftoppm",
                                          "-q",
                                          "-l",
                                          "200",  // pages
                                          "-jpeg",
                                          "-scale-to-x",
                                          "1600",
                                          "-scale-to-y",
                                          "-1",
                                          "-",
                                          nullptr};

DocumentImages::DocumentImages(std::string document) {
  int pipe[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, pipe)) pipe[0] = pipe[1] = -1;
  pipe_ = pipe[0];
  constexpr timeval timeout{30, 0};
  for (int option : {SO_RCVTIMEO, SO_SNDTIMEO}) setsockopt(pipe_, SOL_SOCKET, option, &timeout, sizeof timeout);

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  for (int file : {STDIN_FILENO, STDOUT_FILENO}) posix_spawn_file_actions_adddup2(&files, pipe[1], file);
  posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  if (posix_spawnp(&process_, command[0], &files, nullptr, const_cast<char**>(command), environ)) process_ = -1;
  posix_spawn_file_actions_destroy(&files);
  close(pipe[1]);
  thread_ = std::thread([this, document = std::move(document)] { convertDocument(document); });
}
DocumentImages::~DocumentImages() {
  shutdown(pipe_, SHUT_RDWR);
  thread_.join();
  close(pipe_);
}

void DocumentImages::convertDocument(const std::string& document) const {
  for (std::string_view rest = document; !rest.empty();) {
    auto sent = send(pipe_, rest.data(), rest.size(), MSG_NOSIGNAL);
    if (sent <= 0) break;
    rest.remove_prefix(size_t(sent));
  }
  shutdown(pipe_, SHUT_WR);

  constexpr std::string_view endMarker = "\xFF\xD9";  // the last bytes of a JPEG, which can't occur within one
  constexpr size_t maxSize = 1 << 26, partSize = 1 << 16;
  std::string received;
  while (received.size() < maxSize) {
    auto size = received.size();
    received.resize(size + partSize);
    auto count = recv(pipe_, received.data() + size, partSize, 0);
    received.resize(size + size_t(std::max<ssize_t>(count, 0)));
    if (count <= 0) break;
    for (size_t marker, from = size ? size - 1 : 0; (marker = received.find(endMarker, from)) != received.npos;
         from = 0) {
      auto end = marker + endMarker.size();
      enqueue(encodeBase64(std::string_view(received).substr(0, end)));
      received.erase(0, end);
    }
  }
  if (process_ > 0) {
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
  }
  enqueue("");
}
void DocumentImages::enqueue(const std::string& image) const {
  DispatchQueue::mainQueue()->async([weak = std::weak_ptr(queue_), image] {
    auto queue = weak.lock();
    if (!queue) return;
    queue->images.push_back(image);
    queue->answerRequest();
  });
}
void DocumentImages::requestNext(Completion completion) {
  queue_->completion = std::move(completion);
  queue_->answerRequest();
}
void DocumentImages::Queue::answerRequest() {
  if (images.empty() || !completion) return;
  auto image = std::move(images.front());
  images.pop_front();
  std::exchange(completion, nullptr)(image);
}
