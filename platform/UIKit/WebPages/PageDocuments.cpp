#include "platform/UIKit/WebPages/PageDocuments.h"

#include "platform/Foundation/Text/Base64.h"
#include "platform/Foundation/Web/NSURLResponse.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/WebPage.h"

IMPLEMENT(PageDocuments)

// The browser doesn't request PDFs in `embed` and `object` elements, since it can't show them. This script loads them
// in a hidden frame, so that they are downloaded.
static constexpr char watcher[] = R"js(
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
void PageDocuments::windowOpens() {
  window_->send("Page.addScriptToEvaluateOnNewDocument", dictionaryOf({{"source", watcher}, {"worldName", world}}));
}

void PageDocuments::hears(const std::string& event, const Dictionary& values) {
  if (event == "Page.downloadWillBegin") return beginDownload(values);
  if (event == "Page.downloadProgress") return endDownload(values);
  bool isOfWindow = window_->is(textIn(values, "frameId"));
  if (event == "Network.responseReceived" && textIn(values, "type") == "Document") {
    auto response = as<NSDictionary>(values["response"]);
    response_ = {textIn(response, "url"), textIn(response, "mimeType")};
    isExpected_ = isOfWindow && !response_.address.starts_with("http");
  }
  if (!isOfWindow) return;
  if (leadsToAnotherPage(event, values)) {
    discardDocument();
    load_ = textIn(values, "loaderId");
    isBack_ = textIn(values, "navigationType") != "differentDocument";
    if (textIn(values, "url") != document_.address) next_.reset();
  }
  if (event == "Page.frameStoppedLoading" && pictures_ && !answered_)
    showNext();  // the page already has its first image
  if (event == "Fetch.requestPaused" && values["responseStatusCode"]) readResponse(values);
}
void PageDocuments::pageArrives() {
  isExpected_ = false;
  reported_ = "";
  if (next_) pictures_ = std::move(next_);
}
void PageDocuments::discardDocument() {
  if (!stream_.empty()) window_->sendToBrowser("IO.close", dictionaryOf({{"handle", stream_}}));
  if (std::exchange(answered_, nullptr)) next_.reset();
  pictures_.reset();
  stream_ = bytes_ = "";
}

// Many servers send no exact type, so the file name decides.
static bool isDocument(const std::string& type, const String& name) {
  if (!type.empty() && !type.ends_with("/octet-stream")) return type == "application/pdf";
  return name && name->lowercaseString()->containsString(".pdf");
}

// ---- documents that the window loads

void PageDocuments::answer(const char* command, const Dictionary& values) {
  auto all = as<NSMutableDictionary>((values ? values : dictionaryOf({}))->mutableCopy());
  all->setObjectForKey(std::exchange(answered_, nullptr)["requestId"], "requestId");
  window_->sendToBrowser(command, all);
}
void PageDocuments::refuse() {
  answer("Fetch.failRequest", dictionaryOf({{"errorReason", "Aborted"}}));
  discardDocument();
}

static bool isDocument(const Dictionary& answer) {
  HeaderFields fields;
  auto all = as<NSArray>(answer["responseHeaders"]);
  for (size_t i = 0; all && i < all->count(); ++i)
    fields.add(textIn(as<NSDictionary>(all[i]), "name"), textIn(as<NSDictionary>(all[i]), "value"));
  auto url = NSURL::URLWithString(textIn(as<NSDictionary>(answer["request"]), "url"));
  auto status = as<NSNumber>(answer["responseStatusCode"]);
  auto response = make<NSHTTPURLResponse>(url, status ? int(status->integerValue()) : 0, fields);
  if (response->statusCode() != 200) return false;
  auto name = fields.value("Content-Disposition");
  if (!name && url) name = url->path();
  return isDocument(response->MIMEType() ? response->MIMEType()->utf8() : "", name);
}
void PageDocuments::readResponse(const Dictionary& values) {
  discardDocument();
  answered_ = values;
  if (!isDocument(values)) {
    if (textIn(values, "networkId") == load_) reported_ = textIn(as<NSDictionary>(values["request"]), "url");
    return answer("Fetch.continueResponse");
  }
  window_->sendToBrowser("Fetch.takeResponseBodyAsStream", dictionaryOf({{"requestId", values["requestId"]}}),
                         toldTo(this, [values](auto& documents, auto& body) {
                           if (documents.answered_ != values) return;
                           body ? documents.load(textIn(body, "stream")) : documents.refuse();
                         }));
}
void PageDocuments::load(const std::string& stream) {
  stream_ = stream;
  window_->sendToBrowser("IO.read", dictionaryOf({{"handle", stream}, {"size", box(1 << 20)}}),
                         toldTo(this, [stream](auto& documents, auto& part) {
                           if (documents.stream_ == stream) documents.appendData(part);
                         }));
}
void PageDocuments::appendData(const Dictionary& part) {
  auto isEncoded = part ? as<NSNumber>(part["base64Encoded"]) : nullptr,
       isLast = part ? as<NSNumber>(part["eof"]) : nullptr;
  auto data = textIn(part, "data");
  bytes_ += isEncoded && isEncoded->boolValue() ? decodeBase64(data) : data;
  if (!part || bytes_.size() > maxResponseSizeInMemory) return refuse();
  if (!isLast || !isLast->boolValue()) return load(stream_);

  auto request = as<NSDictionary>(answered_["request"]);
  Document document{std::exchange(bytes_, ""), textIn(request, "url"), textIn(request, "method") == "GET"};
  bool isBack = isBack_ && textIn(answered_, "networkId") == load_;
  if (isBack || isInPlace()) return show(std::move(document));
  open(std::move(document));
  refuse();
}

// ---- documents that the browser downloads

void PageDocuments::beginDownload(const Dictionary& values) {
  auto address = textIn(values, "url"), name = textIn(values, "guid");
  bool isReported = std::exchange(reported_, "") == address;
  if (isDocument(address == response_.address ? response_.type : "", textIn(values, "suggestedFilename"))) {
    downloads_[name] = address;
    return;
  }
  window_->sendToBrowser("Browser.cancelDownload", dictionaryOf({{"guid", name}}));
  if (!isReported) fail();
}
void PageDocuments::endDownload(const Dictionary& values) {
  auto state = textIn(values, "state");
  if (state == "inProgress") return;
  auto download = downloads_.extract(textIn(values, "guid"));
  if (!download) return;
  if (state != "completed") return fail();
  bool isOfWeb = download.mapped().starts_with("http");
  Document document{window_->takeDownload(download.key()), isOfWeb ? download.mapped() : "http://localhost/", isOfWeb};
  isInPlace() ? show(std::move(document)) : open(std::move(document));
}
void PageDocuments::fail() {
  isExpected_ = false;
  auto owner = owner_.get();
  if (!owner) return;
  owner->pageBegins();
  owner->pageEnds(cantBeShown());
}

// ---- showing documents

bool PageDocuments::Document::operator==(const Document& other) const {
  return bytes == other.bytes || (isLinked && other.isLinked && address == other.address);
}
bool PageDocuments::isInPlace() const { return !window_->hasPage() || window_->isPlaceholder(); }

// Tapping a link twice may deliver its document twice, so the second one is ignored.
void PageDocuments::open(Document document) {
  auto opened = opened_.get();
  if (opened && opened->document_ == document) return;
  auto owner = owner_.get();
  auto front = owner ? owner->pageOpens() : nullptr;
  if (!front) return;
  opened_ = front->documents();
  front->documents()->show(std::move(document));
}
void PageDocuments::show(Document document) {
  document_ = std::move(document);
  next_ = std::make_unique<DocumentPictures>(document_.bytes);
  if (auto owner = owner_.get(); owner && !answered_) owner->pageBegins();
  next_->next([this](auto& picture) { showFirst(picture); });
}

static constexpr char page[] = R"(<!doctype html><meta name=viewport content="width=device-width">
<style>body { margin: 0; background: #888 } img { display: block; width: 100%; margin-bottom: 8px }</style>)";
static std::string imageOf(const std::string& picture) { return "<img src='data:image/jpeg;base64," + picture + "'>"; }

void PageDocuments::showFirst(const std::string& picture) {
  if (picture.empty()) {
    logLine("A document can't be shown: it is damaged or locked, or pdftoppm (of poppler-utils) is missing.");
    next_.reset();
    return answered_ ? refuse() : fail();
  }
  auto html = page + imageOf(picture);
  if (!answered_) return loads_->show(html, document_.address);
  answer("Fetch.fulfillRequest",
         dictionaryOf({{"responseCode", box(200)},
                       {"responseHeaders", arrayOf(dictionaryOf({{"name", "Content-Type"}, {"value", "text/html"}}))},
                       {"body", encodeBase64(html)}}));
}
// Adds the images one by one, so that the viewer can read or leave meanwhile.
void PageDocuments::showNext() {
  pictures_->next([this](auto& picture) {
    if (picture.empty()) return;
    auto script = "document.body.insertAdjacentHTML('beforeend', `" + imageOf(picture) + "`)";
    window_->ask("Runtime.evaluate", dictionaryOf({{"expression", script}}),
                 toldTo(this, [](auto& documents, auto& result) {
                   if (result && documents.pictures_) documents.showNext();
                 }));
  });
}
