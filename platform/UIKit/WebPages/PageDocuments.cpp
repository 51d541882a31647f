#include "platform/UIKit/WebPages/PageDocuments.h"

#include "platform/Foundation/Text/Base64.h"
#include "platform/Foundation/Web/NSURLResponse.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/WebPage.h"

IMPLEMENT(PageDocuments)

void PageDocuments::hears(const std::string& event, const Dictionary& values) {
  if (!window_->is(textIn(values, "frameId"))) return;
  if (leadsToAnotherPage(event, values)) {
    leave();
    again_ = textIn(values, "navigationType") == "differentDocument" ? "" : textIn(values, "loaderId");
  }
  if (event == "Page.frameStoppedLoading" && pictures_ && !answered_) showNext();  // the first one is there
  if (event == "Fetch.requestPaused" && isAnswer(values)) isAnswered(values);
}
void PageDocuments::leave() {
  if (!stream_.empty()) window_->sendToBrowser("IO.close", dictionaryOf({{"handle", stream_}}));
  answered_ = nullptr;
  pictures_.reset();
  stream_ = bytes_ = "";
}
void PageDocuments::answer(const char* command, const Dictionary& values) {
  auto all = as<NSMutableDictionary>((values ? values : dictionaryOf({}))->mutableCopy());
  all->setObjectForKey(std::exchange(answered_, nullptr)["requestId"], "requestId");
  window_->sendToBrowser(command, all);
}
void PageDocuments::refuse() {
  answer("Fetch.failRequest", dictionaryOf({{"errorReason", "Aborted"}}));
  leave();
}

// ---- it loads

// Many servers don't say what they send, but how the file should be called.
static bool isDocument(const Dictionary& answer) {
  HeaderFields fields;
  auto all = as<NSArray>(answer["responseHeaders"]);
  for (size_t i = 0; all && i < all->count(); ++i)
    fields.add(textIn(as<NSDictionary>(all[i]), "name"), textIn(as<NSDictionary>(all[i]), "value"));
  auto url = NSURL::URLWithString(textIn(as<NSDictionary>(answer["request"]), "url"));
  auto status = as<NSNumber>(answer["responseStatusCode"]);
  auto response = make<NSHTTPURLResponse>(url, status ? int(status->integerValue()) : 0, fields);
  if (response->statusCode() != 200) return false;
  auto type = response->MIMEType() ? response->MIMEType()->utf8() : "";
  if (!type.empty() && !type.ends_with("/octet-stream")) return type == "application/pdf";
  auto name = fields.value("Content-Disposition");
  if (!name && url) name = url->path();
  return name && name->lowercaseString()->containsString(".pdf");
}
void PageDocuments::isAnswered(const Dictionary& values) {
  leave();
  answered_ = values;
  if (!isDocument(values)) return answer("Fetch.continueResponse");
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
                           if (documents.stream_ == stream) documents.takes(part);
                         }));
}
void PageDocuments::takes(const Dictionary& part) {
  auto isEncoded = part ? as<NSNumber>(part["base64Encoded"]) : nullptr,
       isLast = part ? as<NSNumber>(part["eof"]) : nullptr;
  auto data = textIn(part, "data");
  bytes_ += isEncoded && isEncoded->boolValue() ? decodeBase64(data) : data;
  if (!part || bytes_.size() > longestAnswerInMemory) return refuse();
  if (!isLast || !isLast->boolValue()) return load(stream_);
  pictures_ = std::make_unique<DocumentPictures>(std::exchange(bytes_, ""));
  pictures_->next([this](auto& picture) { begins(picture); });
}

// ---- it shows

static constexpr char page[] = R"(<!doctype html><meta name=viewport content="width=device-width">
<style>body { margin: 0; background: #888 } img { display: block; width: 100%; margin-bottom: 8px }</style>)";
static std::string imageOf(const std::string& picture) { return "<img src='data:image/jpeg;base64," + picture + "'>"; }

void PageDocuments::begins(const std::string& picture) {
  if (picture.empty()) {
    logLine("A document can't be shown: it is damaged or locked, or pdftoppm (of poppler-utils) is missing.");
    return refuse();
  }
  auto html = page + imageOf(picture);
  bool hasPage = window_->hasPage() && !window_->isBlank();
  bool isBack = !again_.empty() && textIn(answered_, "networkId") == again_;
  if (hasPage && !isBack) return open(html);
  answer("Fetch.fulfillRequest",
         dictionaryOf({{"responseCode", box(200)},
                       {"responseHeaders", arrayOf(dictionaryOf({{"name", "Content-Type"}, {"value", "text/html"}}))},
                       {"body", encodeBase64(html)}}));
}
void PageDocuments::open(const std::string& html) {
  auto owner = owner_.get();
  if (auto front = owner ? owner->pageOpens() : nullptr) {
    front->documents()->next_ = std::move(pictures_);
    front->loads()->show(html, textIn(as<NSDictionary>(answered_["request"]), "url"));
  }
  refuse();
}
void PageDocuments::pageArrives() {
  if (next_) pictures_ = std::move(next_);
}
// One after the other: the viewer may read and leave meanwhile.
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
