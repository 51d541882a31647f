// The pages of a PDF as pictures. What comes from outside is read by a program of its own, which gets no more than a
// document needs, and ends with this object or with the application.
#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <thread>

class DocumentPictures {
 public:
  explicit DocumentPictures(std::string document);
  ~DocumentPictures();
  DocumentPictures(const DocumentPictures&) = delete;

  // Tells the next one once it is there, on the main thread: a JPEG as Base64, and after the last one an empty text.
  using Listener = std::function<void(const std::string& picture)>;
  void next(Listener listener);

 private:
  struct Queue {
    std::deque<std::string> pictures;
    Listener listener;
    void goOn();
  };
  void read(const std::string& document) const;
  void tell(const std::string& picture) const;

  std::shared_ptr<Queue> queue_ = std::make_shared<Queue>();  // belongs to the main thread
  int pipe_ = -1;                                             // both ways
  int program_ = -1;
  std::thread reader_;
};
