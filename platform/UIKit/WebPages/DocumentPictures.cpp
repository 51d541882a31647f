#include "platform/UIKit/WebPages/DocumentPictures.h"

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

// Images are 1600 pixels wide, which is sharp on every device, and on a phone also when zoomed in.
static constexpr const char* command[] = {"prlimit",
                                          "--cpu=30",         // seconds
                                          "--as=1000000000",  // bytes of memory
                                          "--fsize=0",        // it can't write files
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

DocumentPictures::DocumentPictures(std::string document) {
  int pipe[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, pipe)) pipe[0] = pipe[1] = -1;
  pipe_ = pipe[0];
  constexpr timeval patience{30, 0};
  for (int wait : {SO_RCVTIMEO, SO_SNDTIMEO}) setsockopt(pipe_, SOL_SOCKET, wait, &patience, sizeof patience);

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  for (int end : {STDIN_FILENO, STDOUT_FILENO}) posix_spawn_file_actions_adddup2(&files, pipe[1], end);
  posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  if (posix_spawnp(&program_, command[0], &files, nullptr, const_cast<char**>(command), environ)) program_ = -1;
  posix_spawn_file_actions_destroy(&files);
  close(pipe[1]);
  reader_ = std::thread([this, document = std::move(document)] { read(document); });
}
DocumentPictures::~DocumentPictures() {
  shutdown(pipe_, SHUT_RDWR);
  reader_.join();
  close(pipe_);
}

void DocumentPictures::read(const std::string& document) const {
  for (std::string_view rest = document; !rest.empty();) {
    auto sent = send(pipe_, rest.data(), rest.size(), MSG_NOSIGNAL);
    if (sent <= 0) break;
    rest.remove_prefix(size_t(sent));
  }
  shutdown(pipe_, SHUT_WR);

  constexpr std::string_view end = "\xFF\xD9";  // the marker at the end of a JPEG, which can't occur within one
  constexpr size_t most = 1 << 26, part = 1 << 16;
  std::string picture;
  while (picture.size() < most) {
    auto former = picture.size();
    picture.resize(former + part);
    auto count = recv(pipe_, picture.data() + former, part, 0);
    picture.resize(former + size_t(std::max<ssize_t>(count, 0)));
    if (count <= 0) break;
    for (size_t at, from = former ? former - 1 : 0; (at = picture.find(end, from)) != picture.npos; from = 0) {
      tell(encodeBase64(std::string_view(picture).substr(0, at + end.size())));
      picture.erase(0, at + end.size());
    }
  }
  if (program_ > 0) {
    kill(program_, SIGKILL);
    waitpid(program_, nullptr, 0);
  }
  tell("");
}
void DocumentPictures::tell(const std::string& picture) const {
  DispatchQueue::mainQueue()->async([weak = std::weak_ptr(queue_), picture] {
    auto queue = weak.lock();
    if (!queue) return;
    queue->pictures.push_back(picture);
    queue->goOn();
  });
}
void DocumentPictures::next(Listener listener) {
  queue_->listener = std::move(listener);
  queue_->goOn();
}
void DocumentPictures::Queue::goOn() {
  if (pictures.empty() || !listener) return;
  auto picture = std::move(pictures.front());
  pictures.pop_front();
  std::exchange(listener, nullptr)(picture);
}
