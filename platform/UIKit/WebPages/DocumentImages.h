// Renders the pages of a PDF as images. A separate process with limited rights reads the document, since it may be
// malicious. The process ends with this object or with the application.
#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <thread>

class DocumentImages {
 public:
  explicit DocumentImages(std::string document);
  ~DocumentImages();
  DocumentImages(const DocumentImages&) = delete;

  // Calls `completion` on the main thread when the next page is ready. `image` is a JPEG as Base64, or empty after the
  // last page.
  using Completion = std::function<void(const std::string& image)>;
  void requestNext(Completion completion);

 private:
  struct Queue {
    std::deque<std::string> images;
    Completion completion;  // of the latest request, until it is answered
    void answerRequest();
  };
  void convertDocument(const std::string& document) const;
  void enqueue(const std::string& image) const;

  std::shared_ptr<Queue> queue_ = std::make_shared<Queue>();  // its content is used on the main thread only
  int pipe_ = -1;                                             // for both directions
  int process_ = -1;
  std::thread thread_;
};
