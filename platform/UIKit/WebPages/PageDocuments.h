// Documents to which a web page leads, such as receipts: the browser's engine alone can't show a PDF. The pictures of
// its pages make a web page of their own, in front of the one that has led there.
#pragma once
#include <map>

#include "platform/UIKit/WebPages/DocumentPictures.h"
#include "platform/UIKit/WebPages/PageLoads.h"

// A document arrives in one of two ways. What the window itself loads from a server is read from the server's response,
// so that it can take its place in the history. Everything else is downloaded by the browser: what stands in a frame,
// what a link offers for keeping, and what the page has made itself and may revoke at once.
class PageDocuments : public WebPagePart {
  OBJECT(PageDocuments, WebPagePart)
  void setLoads(const Ref<PageLoads>& loads) { loads_ = loads; }

  bool isOpen() const { return bool(pictures_); }  // a document, in this window
  bool isExpected() const { return isExpected_; }  // a download that this window was opened for

  void windowOpens() override;
  void pageArrives() override;
  void pageGoes(const Ref<NSError>&) override { discardDocument(); }
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  struct Document {
    std::string bytes, address;
    bool isLinked;  // the address always leads to this document, unlike that of a form
    bool operator==(const Document& other) const;
  };

  void readResponse(const Dictionary& values);
  void load(const std::string& stream);
  void appendData(const Dictionary& part);
  void answer(const char* command, const Dictionary& values = nullptr);
  void refuse();
  void discardDocument();

  void beginDownload(const Dictionary& values);
  void endDownload(const Dictionary& values);
  void fail();

  bool isInPlace() const;
  void open(Document document);
  void show(Document document);
  void showFirst(const std::string& picture);
  void showNext();

  Ref<PageLoads> loads_;
  std::string load_;     // the name of the latest load of this window
  bool isBack_ = false;  // it brings back what was here before
  Dictionary answered_;  // the response that waits for the document
  std::string stream_, bytes_;

  struct {
    std::string address, type;
  } response_;                                    // the latest one that the browser may turn into a download
  std::map<std::string, std::string> downloads_;  // the addresses of documents, by the browser's names for the files
  std::string reported_;                          // the address of a file whose load fails anyway
  bool isExpected_ = false;

  Document document_;                                  // in this window
  Weak<PageDocuments> opened_;                         // of the latest document in front of this page
  std::unique_ptr<DocumentPictures> pictures_, next_;  // of the document here, and of one whose page has yet to arrive
};
