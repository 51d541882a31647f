// The pages of a PDF as pictures. What comes from outside is read by a program of its own, which gets no more than a
// document needs, and ends with this object or with the application.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <thread>

class DocumentPictures {
 public:
  // They come on the main thread, one after the other: a JPEG as Base64, and after the last one an empty text.
  using Listener = std::function<void(const std::string& picture)>;
  DocumentPictures(std::string document, Listener listener);
  ~DocumentPictures();
  DocumentPictures(const DocumentPictures&) = delete;

 private:
  void read(const std::string& document) const;
  void tell(const std::string& picture) const;

  std::shared_ptr<Listener> listener_;
  int pipe_ = -1;  // both ways
  int program_ = -1;
  std::thread reader_;
};
