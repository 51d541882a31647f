#include "platform/UIKit/WebPages/BrowserCommands.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/Foundation/Text/Base64.h"
#include "platform/Graphics/Qt.h"
#include "platform/Runtime/Values/ASCIILetters.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(BrowserCommands)

void BrowserCommands::send(const char* command, const Dictionary& parameters, Browser::Completion completion,
                           IfPageIsBusy ifBusy) {
  if (!session_.empty())
    browser_->send(command, parameters ? parameters : dictionaryOf({}), session_, std::move(completion), ifBusy);
}
void BrowserCommands::sendToBrowser(const char* command, const Dictionary& parameters, Browser::Completion completion) {
  if (browser_) browser_->send(command, parameters, "", std::move(completion));
}

// ---- navigation

static Browser::Completion onFailure(BrowserCommands::Completion completion) {
  return [completion](auto& result) { result ? void() : completion(); };
}
void BrowserCommands::navigateTo(const std::string& url, Completion onRefusal) {
  send("Page.navigate", dictionaryOf({{"url", url}}), onFailure(std::move(onRefusal)));
}
void BrowserCommands::reload(Completion onRefusal) { send("Page.reload", nullptr, onFailure(std::move(onRefusal))); }
void BrowserCommands::navigateToHistoryEntry(int64_t entry, Completion onRefusal) {
  send("Page.navigateToHistoryEntry", dictionaryOf({{"entryId", box(entry)}}), onFailure(std::move(onRefusal)));
}
void BrowserCommands::stopLoading() { send("Page.stopLoading"); }

std::optional<BrowserCommands::History> BrowserCommands::history(double timeout) const {
  if (session_.empty()) return {};
  auto result = browser_->sendAndWait("Page.getNavigationHistory", dictionaryOf({}), session_, timeout,
                                      IfPageIsBusy::Wait);  // the browser knows the history without the page
  if (!result || !*result) return {};
  History history;
  history.current = as<NSNumber>((*result)["currentIndex"])->integerValue();
  for (auto& each : as<NSArray>((*result)["entries"])) {
    auto entry = as<NSDictionary>(each);
    history.entries.push_back({as<NSNumber>(entry["id"])->integerValue(), textIn(entry, "url")});
  }
  return history;
}

// ---- paused requests, and downloads

static Object headerField(const std::string& name, const std::string& value) {
  return dictionaryOf({{"name", name}, {"value", value}});
}
void BrowserCommands::continueRequest(const PausedRequest& request, const Ref<NSURLRequest>& replacement) {
  auto parameters = as<NSMutableDictionary>(
      dictionaryOf({{"requestId", request.id},
                    {"interceptResponse", box(true)}})  // the response may be a document, such as a PDF
          ->mutableCopy());
  auto& fields = replacement->headerFields();
  if (fields.begin() != fields.end()) {
    std::vector<Object> headers;
    for (auto& [name, value] : request.headers)
      if (!fields.find(name)) headers.push_back(headerField(name, value));
    for (auto& [name, value] : fields) headers.push_back(headerField(name, value));
    parameters->setObjectForKey(make<NSArray>(std::move(headers)), "headers");
  }
  if (auto body = replacement->HTTPBody()) {
    parameters->setObjectForKey(replacement->HTTPMethod(), "method");
    parameters->setObjectForKey(encodeBase64(body->string()), "postData");
  }
  sendToBrowser("Fetch.continueRequest", parameters);
}
void BrowserCommands::answerRequest(const PausedRequest& request, const std::string& html) {
  sendToBrowser("Fetch.fulfillRequest",
                dictionaryOf({{"requestId", request.id},
                              {"responseCode", box(200)},
                              {"responseHeaders", arrayOf(headerField("Content-Type", "text/html; charset=utf-8"))},
                              {"body", encodeBase64(html)}}));
}
void BrowserCommands::cancelRequest(const PausedRequest& request) {
  sendToBrowser("Fetch.failRequest", dictionaryOf({{"requestId", request.id}, {"errorReason", "Aborted"}}));
}
void BrowserCommands::continueResponse(const PausedResponse& response) {
  sendToBrowser("Fetch.continueResponse", dictionaryOf({{"requestId", response.id}}));
}
void BrowserCommands::openBody(const PausedResponse& response,
                               std::function<void(const std::string& stream)> completion) {
  sendToBrowser("Fetch.takeResponseBodyAsStream", dictionaryOf({{"requestId", response.id}}),
                [completion](auto& result) { completion(textIn(result, "stream")); });
}
void BrowserCommands::readStream(const std::string& stream,
                                 std::function<void(const std::optional<StreamPart>& part)> completion) {
  sendToBrowser("IO.read", dictionaryOf({{"handle", stream}, {"size", box(1 << 20)}}), [completion](auto& result) {
    if (!result) return completion(std::nullopt);
    auto isEncoded = as<NSNumber>(result["base64Encoded"]), isLast = as<NSNumber>(result["eof"]);
    auto data = textIn(result, "data");
    completion(
        StreamPart{isEncoded && isEncoded->boolValue() ? decodeBase64(data) : data, isLast && isLast->boolValue()});
  });
}
void BrowserCommands::closeStream(const std::string& stream) {
  sendToBrowser("IO.close", dictionaryOf({{"handle", stream}}));
}

void BrowserCommands::cancelDownload(const std::string& name) {
  sendToBrowser("Browser.cancelDownload", dictionaryOf({{"guid", name}}));
}
std::string BrowserCommands::extractDownload(const std::string& name) {
  return browser_ ? browser_->extractDownload(name) : "";
}

// ---- appearance

void BrowserCommands::setPageSize(CGSize size, double scale, bool fitsPage) {
  auto length = [](CGFloat points) { return box(std::max<int64_t>(1, std::lround(points))); };
  send("Emulation.setDeviceMetricsOverride", dictionaryOf({{"width", length(size.width)},
                                                           {"height", length(size.height)},
                                                           {"deviceScaleFactor", box(scale)},
                                                           {"mobile", box(fitsPage)}}));
}
void BrowserCommands::setBackgroundColor(const Ref<UIColor>& color) {
  if (!color) return send("Emulation.setDefaultBackgroundColorOverride");
  auto parts = colorOf(color->CGColor());
  auto opaque =
      dictionaryOf({{"r", box(parts.red())}, {"g", box(parts.green())}, {"b", box(parts.blue())}, {"a", box(1)}});
  send("Emulation.setDefaultBackgroundColorOverride", dictionaryOf({{"color", opaque}}));
}
void BrowserCommands::enablePaintEvents() {
  send("Page.setLifecycleEventsEnabled", dictionaryOf({{"enabled", box(true)}}));
}

static Dictionary imageFormat() { return dictionaryOf({{"format", "jpeg"}, {"quality", box(90)}}); }
void BrowserCommands::setSendsImages(bool sendsImages) {
  sendsImages ? send("Page.startScreencast", imageFormat()) : send("Page.stopScreencast");
}
void BrowserCommands::takeScreenshot(std::function<void(const String& jpeg)> completion) {
  send("Page.captureScreenshot", imageFormat(),
       [completion](auto& result) { completion(result ? as<NSString>(result["data"]) : nullptr); });
}

// ---- scripts

static constexpr char isolatedWorld[] = "application";

void BrowserCommands::addScript(const char* script) {
  send("Page.addScriptToEvaluateOnNewDocument", dictionaryOf({{"source", script}}));
}
void BrowserCommands::addIsolatedScript(const char* script) {
  send("Page.addScriptToEvaluateOnNewDocument", dictionaryOf({{"source", script}, {"worldName", isolatedWorld}}));
}
void BrowserCommands::addReportingScript(const char* reporter, const char* script) {
  send("Runtime.enable");  // otherwise later documents don't get the function
  send("Runtime.addBinding", dictionaryOf({{"name", reporter}, {"executionContextName", isolatedWorld}}));
  addIsolatedScript(script);
}

void BrowserCommands::runScript(const std::string& script, std::function<void(bool hasRun)> completion,
                                IfPageIsBusy ifBusy) {
  Browser::Completion onResult;
  if (completion) onResult = [completion](auto& result) { completion(bool(result)); };
  send("Runtime.evaluate", dictionaryOf({{"expression", script}}), std::move(onResult), ifBusy);
}
void BrowserCommands::waitForPage(Completion completion, IfPageIsBusy ifBusy) {
  runScript(
      "1", [completion](bool) { completion(); }, ifBusy);
}

void BrowserCommands::runScriptAsTapIn(int64_t document, const std::string& script) {
  send("Runtime.evaluate",
       dictionaryOf({{"expression", script}, {"contextId", box(document)}, {"userGesture", box(true)}}));
}
// Returns a script's result as a string if it is a string, a number or a boolean. Returns an empty string for any other
// result, and if the script has failed.
String BrowserCommands::resultOf(const Dictionary& evaluation) {
  auto result = evaluation && !evaluation["exceptionDetails"] ? as<NSDictionary>(evaluation["result"]) : nullptr;
  auto type = textIn(result, "type");
  if (type == "string") return textIn(result, "value");
  if (type == "number") return textIn(result, "description");
  if (type == "boolean") return as<NSNumber>(result["value"])->boolValue() ? "true" : "false";
  return "";
}
void BrowserCommands::evaluateIn(int64_t document, const std::string& script,
                                 std::function<void(const String& result)> completion, IfPageIsBusy ifBusy) {
  send(
      "Runtime.evaluate", dictionaryOf({{"expression", script}, {"contextId", box(document)}}),
      [completion](auto& evaluation) { completion(resultOf(evaluation)); }, ifBusy);
}

void BrowserCommands::findElement(int64_t document, const std::string& variable,
                                  std::function<void(const std::string& element)> completion) {
  send(
      "Runtime.evaluate",
      dictionaryOf({{"expression", variable}, {"contextId", box(document)}, {"objectGroup", variable}}),
      [completion](auto& evaluation) {
        completion(evaluation ? textIn(as<NSDictionary>(evaluation["result"]), "objectId") : "");
      },
      IfPageIsBusy::Fail);
}
void BrowserCommands::releaseElements(const std::string& variable) {
  send("Runtime.releaseObjectGroup", dictionaryOf({{"objectGroup", variable}}));
}
void BrowserCommands::measureZoom(std::function<void(std::optional<double> zoom)> completion) {
  send(
      "Page.getLayoutMetrics", nullptr,
      [completion](auto& metrics) {
        auto viewport = metrics ? as<NSDictionary>(metrics["cssVisualViewport"]) : nullptr;
        auto zoom = viewport ? as<NSNumber>(viewport["scale"]) : nullptr;
        completion(zoom && zoom->doubleValue() > 0 ? std::optional(zoom->doubleValue()) : std::nullopt);
      },
      IfPageIsBusy::Fail);
}
// Returns the rectangle around the corners of an element, which may be rotated.
static CGRect boundingRect(const Array& coordinates, double zoom) {
  auto extent = [&](size_t first) {
    std::array<CGFloat, 4> values;
    for (size_t i = 0; i < values.size(); ++i)
      values[i] = as<NSNumber>(coordinates[first + 2 * i])->doubleValue() * zoom;
    return std::minmax({values[0], values[1], values[2], values[3]});
  };
  auto [left, right] = extent(0);
  auto [top, bottom] = extent(1);
  return {{left, top}, {right - left, bottom - top}};
}
void BrowserCommands::locateElement(const std::string& element, std::function<void(CGRect frame)> completion) {
  measureZoom(ifAlive(this, [element, completion](auto& window, std::optional<double> zoom) {
    if (!zoom) return;
    auto onResult = [completion, zoom](auto& result) {
      auto box = result ? as<NSDictionary>(result["model"]) : nullptr;
      if (box) completion(boundingRect(as<NSArray>(box["border"]), *zoom));
    };
    window.send("DOM.getBoxModel", dictionaryOf({{"objectId", element}}), onResult, IfPageIsBusy::Fail);
  }));
}

// ---- input

static Browser::Completion onAnswer(BrowserCommands::Completion completion) {
  if (!completion) return nullptr;
  return [completion](auto&) { completion(); };
}
void BrowserCommands::sendTouches(TouchPhase phase, const Fingers& fingers, double time, Completion completion) {
  static constexpr const char* types[] = {"touchStart", "touchMove", "touchEnd", "touchCancel"};  // by phase
  if (phase == TouchPhase::End) ++inputCount_;
  std::vector<Object> points;
  for (auto& [finger, position] : fingers)
    points.push_back(dictionaryOf({{"id", box(finger)}, {"x", box(position.x)}, {"y", box(position.y)}}));
  send("Input.dispatchTouchEvent",
       dictionaryOf(
           {{"type", types[int(phase)]}, {"touchPoints", make<NSArray>(std::move(points))}, {"timestamp", box(time)}}),
       onAnswer(std::move(completion)));
}
void BrowserCommands::scrollByWheel(CGPoint position, CGPoint distance) {
  send("Input.dispatchMouseEvent", dictionaryOf({{"type", "mouseWheel"},
                                                 {"x", box(position.x)},
                                                 {"y", box(position.y)},
                                                 {"deltaX", box(-distance.x)},
                                                 {"deltaY", box(-distance.y)}}));
}

namespace {

struct BrowserKey {
  std::string name;
  int code;  // the key codes of Windows, which all browsers use
  std::string text = "";
};

}  // namespace

static BrowserKey browserKey(const KeyInput& key) {
  using Key = KeyInput::Key;
  switch (key.key) {
    case Key::Return: return {"Enter", 13, "\r"};
    case Key::Tab: return {"Tab", 9};
    case Key::Backspace: return {"Backspace", 8};
    case Key::Delete: return {"Delete", 46};
    case Key::Left: return {"ArrowLeft", 37};
    case Key::Up: return {"ArrowUp", 38};
    case Key::Right: return {"ArrowRight", 39};
    case Key::Down: return {"ArrowDown", 40};
    case Key::Home: return {"Home", 36};
    case Key::End: return {"End", 35};
    case Key::PageUp: return {"PageUp", 33};
    case Key::PageDown: return {"PageDown", 34};
    case Key::Escape: return {"Escape", 27};
    case Key::Text: break;
  }
  char letter = key.text.size() == 1 ? key.text[0] : 0;
  int code = letter == ' ' || isalnum(uint8_t(letter)) ? uppercaseAscii(letter) : 0;
  return {key.text, code, key.command ? "" : key.text};
}
void BrowserCommands::pressKey(const KeyInput& key) {
  ++inputCount_;
  constexpr int control = 2, shift = 8;
  int modifiers = (key.command ? control : 0) | (key.shift ? shift : 0);
  if (key.key == KeyInput::Key::Return)
    modifiers = 0;  // with Control or Shift, a link would open in an invisible window
  auto [name, code, text] = browserKey(key);
  for (bool isDown : {true, false})
    send("Input.dispatchKeyEvent", dictionaryOf({{"type", isDown ? "keyDown" : "keyUp"},
                                                 {"key", name},
                                                 {"windowsVirtualKeyCode", box(code)},
                                                 {"modifiers", box(modifiers)},
                                                 {"text", isDown ? text : ""}}));
}
// Releases a key that isn't pressed. The page answers this only after it has handled all earlier keys.
void BrowserCommands::waitForKeys(Completion completion) {
  send("Input.dispatchKeyEvent",
       dictionaryOf({{"type", "keyUp"}, {"key", "Control"}, {"windowsVirtualKeyCode", box(17)}}),
       onAnswer(std::move(completion)));
}
void BrowserCommands::insertText(const String& text, Completion completion) {
  send("Input.insertText", dictionaryOf({{"text", text}}), onAnswer(std::move(completion)));
}
void BrowserCommands::setComposedText(const String& text, NSRange selection, Completion completion) {
  send("Input.imeSetComposition",
       dictionaryOf({{"text", text},
                     {"selectionStart", box(int64_t(selection.location))},
                     {"selectionEnd", box(int64_t(selection.end()))}}),
       onAnswer(std::move(completion)));
}
