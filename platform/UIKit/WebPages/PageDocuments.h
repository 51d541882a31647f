// Shows PDF documents, such as receipts, as web pages with an image of each page, since the browser can't show them. A
// document opens in front of the page that leads to it, or in the same window if that has no page yet.
#pragma once
#include <map>

#include "platform/UIKit/WebPages/DocumentImages.h"
#include "platform/UIKit/WebPages/PageLoads.h"

// A document arrives in one of two ways. If the window itself requests it from a server, it is read from the server's
// response, so that it gets an entry in the history. All others are downloaded by the browser: documents in frames, and
// data that the page has created itself and may revoke at once.
class PageDocuments : public WebPagePart {
  OBJECT(PageDocuments, WebPagePart)
  void setLoads(const Ref<PageLoads>& loads) { loads_ = loads; }
  // Opens a new page in front of this one, and returns its documents. Returns null if the view has gone or has too many
  // pages in front.
  std::function<Ref<PageDocuments>()> openFrontPage;

  bool isOpen() const { return bool(images_); }  // whether this window shows a document
  // Returns whether the window's latest load may continue as a download, because a page has created the data itself.
  bool expectsDownload() const { return expectsDownload_; }

  void windowWillOpen() override;
  void pageDidChange() override;
  void pageDidEnd(const Ref<NSError>&) override { discardDocument(); }
  void navigationDidStart(const StartedNavigation& navigation) override;
  void responseDidPause(const PausedResponse& response) override;
  void frameDidStopLoading(bool isMainFrame) override;
  void documentDidRespond(const DocumentResponse& response) override;
  void downloadDidStart(const StartedDownload& download) override;
  void downloadDidEnd(const std::string& name, bool isComplete) override;

 private:
  struct Document {
    std::string bytes, url;
    bool isLinked;  // the address always leads to this document, unlike that of a form
    bool operator==(const Document& other) const;
  };

  void continueReading();
  void appendData(const std::optional<BrowserWindow::StreamPart>& part);
  void cancelResponse();
  void discardDocument();
  void reportFailure();

  bool canReplacePage() const;
  void openInFront(Document document);
  void showDocument(Document document);
  void showFirstImage(const std::string& image);
  void appendNextImage();

  Ref<PageLoads> loads_;
  std::string load_;                              // the browser's ID of this window's latest load
  bool isRepeatedLoad_ = false;                   // the load is a reload or a step through the history
  std::optional<PausedResponse> pausedResponse_;  // its document is being read or converted
  std::string stream_, bytes_;                    // what was read so far
  std::string continuedURL_;  // the address of the latest load that was left to the browser. If that turns it into a
                              // download, the load fails, so the download's own failure isn't reported

  DocumentResponse latestResponse_;                  // the browser may turn it into a download
  std::map<std::string, std::string> downloadURLs_;  // the addresses of documents, by the browser's names for the files
  bool expectsDownload_ = false;

  Document document_;                                    // the one that this window shows
  Weak<PageDocuments> frontDocuments_;                   // those of the page that was last opened in front of this one
  std::unique_ptr<DocumentImages> images_, nextImages_;  // `nextImages_` are those of a document that is still loading
};
