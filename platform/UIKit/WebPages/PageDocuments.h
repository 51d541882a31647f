// Shows PDF documents to which a web page leads, such as receipts, since the browser can't show them. Each document
// becomes a web page with an image of each of its pages, in front of the page that has opened it.
#pragma once
#include <map>

#include "platform/UIKit/WebPages/DocumentPictures.h"
#include "platform/UIKit/WebPages/PageLoads.h"

// A document arrives in one of two ways. If the window itself loads it from a server, it is read from the server's
// response, so that it gets an entry in the history. All others are downloaded by the browser: documents in frames,
// links that offer a download, and data that the page has created itself and may revoke at once.
class PageDocuments : public WebPagePart {
  OBJECT(PageDocuments, WebPagePart)
  void setLoads(const Ref<PageLoads>& loads) { loads_ = loads; }

  bool isOpen() const { return bool(pictures_); }  // whether this window shows a document
  bool isExpected() const { return isExpected_; }  // whether this window was opened for a download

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
  std::string load_;     // the browser's ID of this window's latest load
  bool isBack_ = false;  // the load is a reload or a step through the history
  Dictionary answered_;  // the paused response whose document is being read
  std::string stream_, bytes_;

  struct {
    std::string address, type;
  } response_;                                    // the latest response, which the browser may turn into a download
  std::map<std::string, std::string> downloads_;  // the addresses of documents, by the browser's names for the files
  std::string reported_;  // the address of a download whose failure is already reported as that of a load
  bool isExpected_ = false;

  Document document_;           // the one that this window shows
  Weak<PageDocuments> opened_;  // the latest document that was opened in front of this page
  std::unique_ptr<DocumentPictures> pictures_,
      next_;  // images of the current document, and of one that is still loading
};
