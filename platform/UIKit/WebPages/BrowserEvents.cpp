#include "platform/UIKit/WebPages/BrowserEvents.h"

#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/Browser.h"

static bool isTrue(const Dictionary& values, const char* key) {
  auto value = as<NSNumber>(values[key]);
  return value && value->boolValue();
}

// ---- errors

Ref<NSError> unsupportedContentError() {
  return urlError(NSURLErrorCannotDecodeContentData, "What the server sends can't be shown.");
}

static Ref<NSError> errorOf(std::string_view reason) {
  static constexpr std::pair<std::string_view, NSURLErrorCode> codes[] = {
      {"NAME_NOT_RESOLVED", NSURLErrorCannotFindHost},
      {"CONNECTION_RE", NSURLErrorCannotConnectToHost},  // REFUSED or RESET
      {"CONNECTION_FAILED", NSURLErrorCannotConnectToHost},
      {"ADDRESS_UNREACHABLE", NSURLErrorCannotConnectToHost},
      {"CONNECTION_", NSURLErrorNetworkConnectionLost},
      {"TIMED_OUT", NSURLErrorTimedOut},
      {"TOO_MANY_REDIRECTS", NSURLErrorHTTPTooManyRedirects},
      {"INTERNET_DISCONNECTED", NSURLErrorNotConnectedToInternet},
      {"FILE_NOT_FOUND", NSURLErrorFileDoesNotExist},
      {"EMPTY_RESPONSE", NSURLErrorBadServerResponse},
      {"CERT_", NSURLErrorServerCertificateUntrusted},
      {"SSL_", NSURLErrorSecureConnectionFailed}};
  for (auto& [part, code] : codes)
    if (reason.find(part) != reason.npos) return urlError(code);
  return reason.find("ABORTED") == reason.npos ? urlError(NSURLErrorUnknown, std::string(reason))
                                               : unsupportedContentError();
}
// The reasons of paused responses are spelt differently: "ConnectionReset" is "CONNECTION_RESET" in all other events.
static Ref<NSError> errorOfPausedResponse(const std::string& reason) {
  if (reason == "Failed") return urlError(NSURLErrorUnknown, "The server sends no page, or can't be trusted.");
  std::string capitals;
  for (char letter : reason) {
    if (isupper(letter) && !capitals.empty()) capitals += '_';
    capitals += char(toupper(letter));
  }
  return errorOf(capitals);
}

// ---- navigations and requests

static UIWebViewNavigationType typeOf(std::string_view reason) {
  if (reason == "anchorClick") return UIWebViewNavigationTypeLinkClicked;
  if (reason.starts_with("formSubmission")) return UIWebViewNavigationTypeFormSubmitted;
  return reason == "reload" ? UIWebViewNavigationTypeReload : UIWebViewNavigationTypeOther;
}
static BrowserEvent decodePageNavigation(const Dictionary& values, bool isMainFrame) {
  if (!isMainFrame) return nullptr;
  PageNavigation navigation{textIn(values, "url"), typeOf(textIn(values, "reason")),
                            textIn(values, "disposition") == "currentTab"};
  return [navigation](auto& listener) { listener.pageDidRequestNavigation(navigation); };
}
static BrowserEvent decodeStartedNavigation(const Dictionary& values, bool isMainFrame) {
  auto type = textIn(values, "navigationType");
  bool isHistoryStep = type.starts_with("history"), isReload = type.starts_with("re");  // or "restore"
  StartedNavigation navigation{
      isMainFrame, textIn(values, "loaderId"), textIn(values, "url"), staysInDocument(values), isHistoryStep, isReload};
  return [navigation](auto& listener) { listener.navigationDidStart(navigation); };
}

static BrowserEvent decodeSentRequest(const Dictionary& values, bool isMainFrame) {
  auto type = textIn(values, "type");
  auto details = as<NSDictionary>(values["request"]);
  SentRequest request{.isMainFrame = isMainFrame,
                      .id = textIn(values, "requestId"),
                      .url = textIn(details, "url"),
                      .isDocument = type == "Document",
                      .isMedia = type == "Media",
                      .hasUserGesture = isTrue(values, "hasUserGesture"),
                      .isRedirect = bool(values["redirectResponse"])};
  return [request](auto& listener) { listener.requestWillBeSent(request); };
}
static BrowserEvent decodePausedRequest(const Dictionary& values, bool) {
  PausedResponse response;
  auto request = as<NSDictionary>(values["request"]), headers = as<NSDictionary>(request["headers"]);
  response.id = textIn(values, "requestId");
  response.load = textIn(values, "networkId");
  response.url = textIn(request, "url");
  response.method = textIn(request, "method");
  for (auto& header : headers)
    if (auto value = as<NSString>(header.value)) response.headers.add(as<NSString>(header.key)->utf8(), value->utf8());

  auto status = as<NSNumber>(values["responseStatusCode"]);
  auto failure = textIn(values, "responseErrorReason");
  if (!status && failure.empty())
    return [request = PausedRequest(response)](auto& listener) { listener.requestDidPause(request); };
  if (status) response.status = status->integerValue();
  if (!failure.empty()) response.error = errorOfPausedResponse(failure);
  auto responseHeaders = as<NSArray>(values["responseHeaders"]);
  for (size_t i = 0; responseHeaders && i < responseHeaders->count(); ++i) {
    auto header = as<NSDictionary>(responseHeaders[i]);
    response.responseHeaders.add(textIn(header, "name"), textIn(header, "value"));
  }
  return [response](auto& listener) { listener.responseDidPause(response); };
}
static BrowserEvent decodeFailedRequest(const Dictionary& values, bool) {
  return [id = textIn(values, "requestId"), error = errorOf(textIn(values, "errorText"))](auto& listener) {
    listener.requestDidFail(id, error);
  };
}
static BrowserEvent decodeResponse(const Dictionary& values, bool isMainFrame) {
  if (textIn(values, "type") != "Document") return nullptr;
  auto response = as<NSDictionary>(values["response"]);
  DocumentResponse document{isMainFrame, textIn(response, "url"), textIn(response, "mimeType")};
  return [document](auto& listener) { listener.documentDidRespond(document); };
}
// This event also has the status if a server refuses a film with an error page. The other events report no response
// then.
static BrowserEvent decodeStatus(const Dictionary& values, bool) {
  auto status = as<NSNumber>(values["statusCode"]);
  if (!status) return nullptr;
  return [request = textIn(values, "requestId"), status = status->integerValue()](auto& listener) {
    listener.statusDidArrive(request, status);
  };
}

static BrowserEvent decodeStartedDownload(const Dictionary& values, bool) {
  StartedDownload download{textIn(values, "guid"), textIn(values, "url"), textIn(values, "suggestedFilename")};
  return [download](auto& listener) { listener.downloadDidStart(download); };
}
static BrowserEvent decodeDownloadProgress(const Dictionary& values, bool) {
  auto state = textIn(values, "state");
  if (state == "inProgress") return nullptr;
  return [name = textIn(values, "guid"), isComplete = state == "completed"](auto& listener) {
    listener.downloadDidEnd(name, isComplete);
  };
}

// ---- the page and its windows

static BrowserEvent decodeLifecycleEvent(const Dictionary& values, bool isMainFrame) {
  auto name = textIn(values, "name");
  if (!isMainFrame || (name != "firstPaint" && name != "networkAlmostIdle")) return nullptr;
  return [](auto& listener) { listener.pageDidPaint(); };
}
static BrowserEvent decodeImage(const Dictionary& values, bool) {
  auto time = as<NSNumber>(as<NSDictionary>(values["metadata"])["timestamp"]);
  PageImage image{as<NSString>(values["data"]), time ? std::optional(time->doubleValue()) : std::nullopt};
  return [image](auto& listener) { listener.imageDidArrive(image); };
}
static BrowserEvent decodeScriptReport(const Dictionary& values, bool) {
  auto payload = make<NSData>(textIn(values, "payload"));
  ScriptReport report{textIn(values, "name"), as<NSDictionary>(NSJSONSerialization::JSONObjectWithData(payload)),
                      as<NSNumber>(values["executionContextId"])->integerValue()};
  if (!report.values) return nullptr;
  return [report](auto& listener) { listener.scriptDidReport(report); };
}
static BrowserEvent decodeDialog(const Dictionary& values, bool) {
  PageDialog dialog{textIn(values, "url"), textIn(values, "message"), textIn(values, "type") == "confirm"};
  return [dialog](auto& listener) { listener.dialogDidOpen(dialog); };
}
static BrowserEvent decodeRequestedWindow(const Dictionary& values, bool) {
  return [url = textIn(values, "url"), hasUserGesture = isTrue(values, "userGesture")](auto& listener) {
    listener.pageWillOpenWindow(url, hasUserGesture);
  };
}
static BrowserEvent decodeOpenedWindow(const Dictionary& values, bool) {
  OpenedWindow window{textIn(as<NSDictionary>(values["targetInfo"]), "targetId"), textIn(values, "sessionId")};
  return [window](auto& listener) { listener.pageDidOpenWindow(window); };
}

BrowserEvent decodeEvent(const std::string& name, const Dictionary& parameters, const std::string& window) {
  static constexpr std::pair<std::string_view, BrowserEvent (*)(const Dictionary&, bool isMainFrame)> decoders[] = {
      {"Page.frameRequestedNavigation", decodePageNavigation},
      {"Page.frameStartedNavigating", decodeStartedNavigation},
      {"Page.downloadWillBegin", decodeStartedDownload},
      {"Page.downloadProgress", decodeDownloadProgress},
      {"Page.lifecycleEvent", decodeLifecycleEvent},
      {"Page.screencastFrame", decodeImage},
      {"Page.javascriptDialogOpening", decodeDialog},
      {"Page.windowOpen", decodeRequestedWindow},
      {"Fetch.requestPaused", decodePausedRequest},
      {"Network.requestWillBeSent", decodeSentRequest},
      {"Network.loadingFailed", decodeFailedRequest},
      {"Network.responseReceived", decodeResponse},
      {"Network.responseReceivedExtraInfo", decodeStatus},
      {"Runtime.bindingCalled", decodeScriptReport},
      {"Target.attachedToTarget", decodeOpenedWindow}};
  bool isMainFrame = textIn(parameters, "frameId") == window;
  for (auto& [event, decode] : decoders)
    if (event == name) return decode(parameters, isMainFrame);
  if (name == "Page.frameStoppedLoading")
    return [isMainFrame](auto& listener) { listener.frameDidStopLoading(isMainFrame); };
  if (name == "Page.javascriptDialogClosed") return [](auto& listener) { listener.dialogDidClose(); };
  if (name == "Target.detachedFromTarget") return [](auto& listener) { listener.windowDidClose(); };
  return nullptr;
}
