#include "platform/UIKit/WebPages/PageDocuments.h"

#include "platform/Foundation/Web/NSURLResponse.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageDocuments)

// The browser doesn't request PDFs in `embed` and `object` elements, since it can't show them. This script loads them
// in a hidden frame, so that they are downloaded.
static constexpr char frameLoader[] = R"js(
  const requested = new WeakMap;
  new MutationObserver(() => {
    for (const element of document.querySelectorAll('embed, object')) {
      const address = element.src || element.data;
      if (!address || requested.get(element) == address) continue;
      if (element.type ? element.type != 'application/pdf' : !/^[^?#]+\.pdf([?#]|$)/i.test(address)) continue;
      requested.set(element, address);
      const frame = document.createElement('iframe');
      frame.hidden = true;
      frame.src = address;
      document.documentElement.append(frame);
    }
  }).observe(document, {subtree: true, childList: true, attributeFilter: ['src', 'data', 'type']});
)js";
void PageDocuments::windowWillOpen() { window_->addIsolatedScript(frameLoader); }

void PageDocuments::navigationDidStart(const StartedNavigation& navigation) {
  if (!navigation.isMainFrame || navigation.staysInDocument) return;
  discardDocument();
  load_ = navigation.load;
  isRepeatedLoad_ = navigation.isHistoryStep || navigation.isReload;
  if (navigation.url != document_.url) nextImages_.reset();
}
void PageDocuments::pageDidChange() {
  expectsDownload_ = false;
  continuedURL_ = "";
  if (nextImages_) images_ = std::move(nextImages_);
}
void PageDocuments::frameDidStopLoading(bool isMainFrame) {
  if (isMainFrame && images_ && !pausedResponse_) appendNextImage();  // the page already has its first image
}
void PageDocuments::discardDocument() {
  if (!stream_.empty()) window_->closeStream(stream_);
  if (std::exchange(pausedResponse_, std::nullopt)) nextImages_.reset();
  images_.reset();
  stream_ = bytes_ = "";
}
// The owner is only notified of loads, so a document that fails is reported as one.
void PageDocuments::reportFailure() {
  expectsDownload_ = false;
  auto owner = owner_.get();
  if (!owner) return;
  owner->pageDidStartLoad();
  owner->pageDidEndLoad(unsupportedContentError());
}

// Many servers send no exact type, so the file name decides.
static bool isPDF(const std::string& type, const String& name) {
  if (!type.empty() && !type.ends_with("/octet-stream")) return type == "application/pdf";
  return name && name->lowercaseString()->containsString(".pdf");
}

// ---- documents that the window loads

static bool isPDF(const PausedResponse& paused) {
  auto url = NSURL::URLWithString(paused.url);
  auto response = make<NSHTTPURLResponse>(url, int(paused.status.value_or(0)), paused.responseHeaders);
  if (response->statusCode() != 200) return false;
  auto name = paused.responseHeaders.value("Content-Disposition");
  if (!name && url) name = url->path();
  return isPDF(response->MIMEType() ? response->MIMEType()->utf8() : "", name);
}
void PageDocuments::responseDidPause(const PausedResponse& response) {
  if (!response.status) return;
  discardDocument();
  if (!isPDF(response)) {
    if (response.load == load_) continuedURL_ = response.url;
    return window_->continueResponse(response);
  }
  pausedResponse_ = response;
  window_->openBody(response, ifAlive(this, [id = response.id](auto& documents, const std::string& stream) {
                      if (!documents.pausedResponse_ || documents.pausedResponse_->id != id) return;
                      documents.stream_ = stream;
                      stream.empty() ? documents.cancelResponse() : documents.continueReading();
                    }));
}
void PageDocuments::cancelResponse() {
  if (auto response = std::exchange(pausedResponse_, std::nullopt)) window_->cancelRequest(*response);
  discardDocument();
}
void PageDocuments::continueReading() {
  window_->readStream(stream_, ifAlive(this, [stream = stream_](auto& documents, auto& part) {
                        if (documents.stream_ == stream) documents.appendData(part);
                      }));
}
void PageDocuments::appendData(const std::optional<BrowserWindow::StreamPart>& part) {
  if (part) bytes_ += part->bytes;
  if (!part || bytes_.size() > maxResponseSizeInMemory) return cancelResponse();
  if (!part->isLast) return continueReading();

  Document document{std::exchange(bytes_, ""), pausedResponse_->url, pausedResponse_->method == "GET"};
  bool isRepeated = isRepeatedLoad_ && pausedResponse_->load == load_;
  if (isRepeated || canReplacePage()) return showDocument(std::move(document));
  openInFront(std::move(document));
  cancelResponse();
}

// ---- documents that the browser downloads

void PageDocuments::documentDidRespond(const DocumentResponse& response) {
  latestResponse_ = response;
  expectsDownload_ = response.isMainFrame && !response.url.starts_with("http");
}
void PageDocuments::downloadDidStart(const StartedDownload& download) {
  bool isReported = std::exchange(continuedURL_, "") == download.url;
  if (isPDF(download.url == latestResponse_.url ? latestResponse_.mimeType : "", download.suggestedName)) {
    downloadURLs_[download.name] = download.url;
    return;
  }
  window_->cancelDownload(download.name);
  if (!isReported) reportFailure();
}
void PageDocuments::downloadDidEnd(const std::string& name, bool isComplete) {
  auto download = downloadURLs_.extract(name);
  if (!download) return;
  if (!isComplete) return reportFailure();
  auto& url = download.mapped();
  bool isLinked = url.starts_with("http");
  Document document{window_->extractDownload(name), isLinked ? url : "http://localhost/", isLinked};
  canReplacePage() ? showDocument(std::move(document)) : openInFront(std::move(document));
}

// ---- showing documents

bool PageDocuments::Document::operator==(const Document& other) const {
  return bytes == other.bytes || (isLinked && other.isLinked && url == other.url);
}
bool PageDocuments::canReplacePage() const { return !window_->hasPage() || window_->isPlaceholder(); }

// Tapping a link twice may deliver its document twice, so the second one is ignored.
void PageDocuments::openInFront(Document document) {
  auto latest = frontDocuments_.get();
  if (latest && latest->document_ == document) return;
  auto documents = openFrontPage();
  if (!documents) return;
  frontDocuments_ = documents;
  documents->showDocument(std::move(document));
  // Ends this window's load. The browser reports that late, so the failure of a damaged document would count twice.
  if (pausedResponse_ && pausedResponse_->load == load_) loads_->frameDidStopLoading(true);
}
void PageDocuments::showDocument(Document document) {
  document_ = std::move(document);
  nextImages_ = std::make_unique<DocumentImages>(document_.bytes);
  if (auto owner = owner_.get(); owner && !pausedResponse_) owner->pageDidStartLoad();
  nextImages_->requestNext([this](auto& image) { showFirstImage(image); });
}

static constexpr char pageStart[] = R"(<!doctype html><meta name=viewport content="width=device-width">
<style>body { margin: 0; background: #888 } img { display: block; width: 100%; margin-bottom: 8px }</style>)";
static std::string elementOf(const std::string& image) { return "<img src='data:image/jpeg;base64," + image + "'>"; }

void PageDocuments::showFirstImage(const std::string& image) {
  if (image.empty()) {
    logLine("A document can't be shown: it is damaged or locked, or pdftoppm (of poppler-utils) is missing.");
    nextImages_.reset();
    return pausedResponse_ ? cancelResponse() : reportFailure();
  }
  auto html = pageStart + elementOf(image);
  if (!pausedResponse_) return loads_->showDocument(html, document_.url);
  window_->answerRequest(*std::exchange(pausedResponse_, std::nullopt), html);
}
// Adds the images one by one, so that the viewer can read or leave meanwhile.
void PageDocuments::appendNextImage() {
  images_->requestNext([this](auto& image) {
    if (image.empty()) return;
    window_->runScript("document.body.insertAdjacentHTML('beforeend', `" + elementOf(image) + "`)",
                       ifAlive(this,
                               [](auto& documents, bool hasRun) {
                                 if (hasRun && documents.images_) documents.appendNextImage();
                               }),
                       BrowserWindow::IfPageIsBusy::Fail);
  });
}
