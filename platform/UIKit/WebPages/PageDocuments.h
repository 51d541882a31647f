// Documents to which a web page leads, such as receipts: the browser's engine alone can't show a PDF. In its place
// comes a page with the pictures of all its own.
#pragma once
#include <deque>

#include "platform/UIKit/WebPages/DocumentPictures.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageDocuments : public WebPagePart {
  OBJECT(PageDocuments, WebPagePart)
  void pageGoes(const Ref<NSError>&) override { leave(); }
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  void isAnswered(const Dictionary& values);
  void load(const std::string& stream);
  void takes(const Dictionary& part);
  void shows(const std::string& picture);
  void showNext();
  void answer(const char* command, const Dictionary& values = nullptr);
  void refuse();
  void leave();

  Object request_;  // that waits for the document
  std::string stream_, bytes_;
  std::unique_ptr<DocumentPictures> pictures_;
  std::deque<std::string> further_;  // that the page has yet to take
  bool isReady_ = false;             // for the next one
};
