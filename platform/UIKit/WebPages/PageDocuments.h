// Documents to which a web page leads, such as receipts: the browser's engine alone can't show a PDF. The pictures of
// its pages make a web page of their own. It shows in front of the one that has led there.
#pragma once
#include "platform/UIKit/WebPages/DocumentPictures.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageDocuments : public WebPagePart {
  OBJECT(PageDocuments, WebPagePart)
  bool isOpen() const { return bool(pictures_); }  // one of them, in this window

  void pageArrives() override;
  void pageGoes(const Ref<NSError>&) override { leave(); }
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  void isAnswered(const Dictionary& values);
  void load(const std::string& stream);
  void takes(const Dictionary& part);
  void begins(const std::string& picture);
  void open(const std::string& html);
  void showNext();
  void answer(const char* command, const Dictionary& values = nullptr);
  void refuse();
  void leave();

  std::string again_;    // the name of a load that brings back what was here before
  Dictionary answered_;  // that waits for the document
  std::string stream_, bytes_;
  std::unique_ptr<DocumentPictures> pictures_, next_;  // of the document here, and of one whose page has yet to arrive
};
