#include "platform/UIKit/WebPages/PageDocuments.h"

#include "platform/Foundation/Text/Base64.h"
#include "platform/Foundation/Web/NSURLResponse.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/SystemWords.h"

IMPLEMENT(PageDocuments)

void PageDocuments::hears(const std::string& event, const Dictionary& values) {
  if (!window_->is(textIn(values, "frameId"))) return;
  if (leadsToAnotherPage(event, values)) leave();
  if (event == "Page.frameStoppedLoading" && pictures_ && !request_) showNext();  // the first one is there
  if (event == "Fetch.requestPaused" && isAnswer(values)) isAnswered(values);
}
void PageDocuments::leave() {
  if (!stream_.empty()) window_->sendToBrowser("IO.close", dictionaryOf({{"handle", stream_}}));
  request_ = nullptr;
  pictures_.reset();
  stream_ = bytes_ = "";
  further_.clear();
  isReady_ = false;
}
void PageDocuments::answer(const char* command, const Dictionary& values) {
  auto all = as<NSMutableDictionary>((values ? values : dictionaryOf({}))->mutableCopy());
  all->setObjectForKey(std::exchange(request_, nullptr), "requestId");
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
  request_ = values["requestId"];
  if (!isDocument(values)) return answer("Fetch.continueResponse");
  window_->sendToBrowser("Fetch.takeResponseBodyAsStream", dictionaryOf({{"requestId", request_}}),
                         toldTo(this, [request = request_](auto& documents, auto& body) {
                           if (!equal(documents.request_, request)) return;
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
  pictures_ = std::make_unique<DocumentPictures>(std::exchange(bytes_, ""), [this](auto& picture) { shows(picture); });
}

// ---- it shows

static constexpr char page[] = R"(<!doctype html><meta name=viewport content="width=device-width">
<style>
  body { margin: 0; background: #888 }
  img { display: block; width: 100%; margin-bottom: 8px }
  a { display: block; position: sticky; top: 0; padding: 12px; background: #222; color: #fff; font: 16px sans-serif;
      text-decoration: none; outline: none }
</style>)";
// To the page that has led here, for fingers, and for the Return key.
static std::string wayBack() {
  return "<a autofocus href='javascript:history.back()'>&lsaquo; " + systemWord("Back")->utf8() + "</a>";
}

void PageDocuments::shows(const std::string& picture) {
  if (picture.empty()) {
    if (!request_) return;
    logLine("A document can't be shown: it is damaged or locked, or pdftoppm (of poppler-utils) is missing.");
    return refuse();
  }
  auto image = "<img src='data:image/jpeg;base64," + picture + "'>";
  if (request_)
    return answer(
        "Fetch.fulfillRequest",
        dictionaryOf({{"responseCode", box(200)},
                      {"responseHeaders", arrayOf(dictionaryOf({{"name", "Content-Type"}, {"value", "text/html"}}))},
                      {"body", encodeBase64(page + (window_->hasPage() ? wayBack() : "") + image)}}));
  further_.push_back(image);
  if (isReady_) showNext();
}
// One after the other: the viewer may read and leave meanwhile.
void PageDocuments::showNext() {
  isReady_ = further_.empty();
  if (isReady_) return;
  auto script = "document.body.insertAdjacentHTML('beforeend', `" + further_.front() + "`)";
  further_.pop_front();
  window_->ask("Runtime.evaluate", dictionaryOf({{"expression", script}}),
               toldTo(this, [](auto& documents, auto& result) {
                 if (result) documents.showNext();
               }));
}
