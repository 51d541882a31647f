#include "platform/UIKit/WebPages/PageWindows.h"

#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Foundation/Text/Base64.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/PageLoads.h"

IMPLEMENT(PageWindows)

void PageWindows::hears(const std::string& event, const Dictionary& values) {
  if (event == "Page.windowOpen") opens(values);
  if (event == "Target.targetCreated") isThere(as<NSDictionary>(values["targetInfo"]));
  if (event == "Page.frameStartedNavigating" && window_->is(textIn(values, "frameId")))
    loads_.insert(textIn(values, "loaderId"));
  if (event == "Fetch.requestPaused" && !isAnswer(values)) asks(values);
}
void PageWindows::opens(const Dictionary& values) {
  auto gesture = as<NSNumber>(values["userGesture"]);
  wanted_ = nullptr;
  if (gesture && gesture->boolValue()) wanted_ = textIn(values, "url");
}
void PageWindows::isThere(const Dictionary& window) {
  auto name = textIn(window, "targetId"), opener = textIn(window, "openerFrameId");
  auto wanted = std::exchange(wanted_, nullptr);
  if (wanted && PageLoads::isOfPage(wanted->utf8())) {
    keep(name);
    latest_.opener = opener;
    return;
  }
  window_->sendToBrowser("Target.closeTarget", dictionaryOf({{"targetId", name}}));
  if (wanted) askAgain(opener, dictionaryOf({{"url", wanted}}));  // to write a mail, say
}
void PageWindows::keep(const std::string& window) {
  auto former = std::exchange(latest_.name, window);
  if (!former.empty()) window_->sendToBrowser("Target.closeTarget", dictionaryOf({{"targetId", former}}));
}

// Asks for the same once more, on behalf of the same page, but for the window that shows.
static constexpr char again[] = R"js(((method, address, referrerPolicy, type, body) => {
  if (method != 'POST')
    return Object.assign(document.createElement('a'), {href: address, referrerPolicy, target: '_top'}).click();

  // Whatever the bytes mean: each is a character of its own here, and leaves as the same byte again.
  const acceptCharset = 'x-user-defined', decoder = new TextDecoder(acceptCharset);
  const bytes = binary => Uint8Array.from(binary, each => each.charCodeAt());
  const text = binary => decoder.decode(bytes(binary));
  const plain = escaped => text(escaped.replace(/%([0-9a-f]{2})/gi, (all, code) => String.fromCharCode('0x' + code)));

  const form = document.createElement('form');
  Object.assign(form, {method, action: address, enctype: type.split(';')[0], acceptCharset, target: '_top'});
  const add = (name, value) => {
    const field = document.createElement('textarea');
    form.append(Object.assign(field, {name, value}));
  };
  const addFile = (name, value, file, type) => {
    const field = document.createElement('input'), files = new DataTransfer;
    files.items.add(new File([bytes(value)], file, {type}));
    form.append(Object.assign(field, {type: 'file', name, files: files.files}));
  };
  const sent = atob(body);
  if (form.enctype == 'multipart/form-data') {
    for (const part of sent.split('--' + type.split('boundary=')[1]).slice(1, -1)) {
      const end = part.indexOf('\r\n\r\n'), value = part.slice(end + 4, -2);
      const [, name, file, kind] = part.slice(0, end).match(/ name="(.*?)"(?:; filename="(.*?)"\r\nContent-Type: (.*))?/);
      file === undefined ? add(text(name), text(value)) : addFile(text(name), value, text(file), kind);
    }
  } else if (form.enctype == 'text/plain') {
    const [name] = sent.split('=', 1);
    add(text(name), text(sent.slice(name.length + 1, -2)));
  } else {
    for (const pair of sent.split('&').filter(Boolean)) add(...pair.replaceAll('+', ' ').split('=').map(plain));
  }
  const place = document.createElement('div');
  place.attachShadow({mode: 'closed'}).append(form);  // the page's own scripts don't hear of it there
  document.documentElement.append(place);
  form.submit();
  place.remove();
}))js";

static std::string bodyOf(const Dictionary& request) {
  std::string all;
  auto parts = as<NSArray>(request["postDataEntries"]);
  for (size_t i = 0; parts && i < parts->count(); ++i) all += decodeBase64(textIn(as<NSDictionary>(parts[i]), "bytes"));
  return all;
}
void PageWindows::asks(const Dictionary& values) {
  auto frame = textIn(values, "frameId");
  bool isNew = frame == latest_.name, isFile = window_->is(frame) && !loads_.count(textIn(values, "networkId"));
  if (!isNew && !isFile) return;
  breakOff(values);
  askAgain(isNew ? latest_.opener : frame, as<NSDictionary>(values["request"]));
}
void PageWindows::askAgain(const std::string& frame, const Dictionary& request) {
  std::string words;
  for (auto& word : {textIn(request, "method"), textIn(request, "url") + textIn(request, "urlFragment"),
                     textIn(request, "referrerPolicy"), textIn(as<NSDictionary>(request["headers"]), "Content-Type"),
                     encodeBase64(bodyOf(request))})
    words += (words.empty() ? "" : ",") + NSJSONSerialization::quoted(word);
  window_->send("Page.createIsolatedWorld", dictionaryOf({{"frameId", frame}, {"worldName", world}}),
                toldTo(this, [script = again + ("(" + words + ")")](auto& windows, auto& made) {
                  if (made)
                    windows.window_->send("Runtime.evaluate", dictionaryOf({{"expression", script},
                                                                            {"contextId", made["executionContextId"]},
                                                                            {"userGesture", box(true)}}));
                }));
}
