// Renders the pages of a PDF as images. A separate process with limited rights reads the document, since it may be
// malicious. The process ends with this object or with the application.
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

  // Calls `listener` once, on the main thread, when the next page is ready. `picture` is a JPEG as Base64, or empty
  // after the last page.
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

  std::shared_ptr<Queue> queue_ = std::make_shared<Queue>();  // used on the main thread only
  int pipe_ = -1;                                             // for both directions
  int program_ = -1;
  std::thread reader_;
};
