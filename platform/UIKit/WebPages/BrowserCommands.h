// The commands that a browser window understands, translated into the browser's protocol. They do nothing while the
// window is closed, so their completion functions aren't called then.
#pragma once
#include "platform/Foundation/Web/NSURLRequest.h"
#include "platform/Graphics/CGGeometry.h"
#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "platform/UIKit/WebPages/BrowserEvents.h"

class UIColor;

class BrowserCommands : public NSObject {
  OBJECT(BrowserCommands, NSObject)
  using IfPageIsBusy = Browser::IfPageIsBusy;
  using Completion = std::function<void()>;

  // Navigation. `onRefusal` is called if the browser doesn't start the load.
  void navigateTo(const std::string& url, Completion onRefusal);
  void reload(Completion onRefusal);
  void navigateToHistoryEntry(int64_t entry, Completion onRefusal);
  void stopLoading();
  struct History {
    struct Entry {
      int64_t id;
      std::string url;
    };
    std::vector<Entry> entries;
    int64_t current = -1;  // an index
  };
  std::optional<History> history(double timeout) const;  // no value if the browser doesn't respond

  // Paused requests and responses. `continueRequest` also sends the header fields and the body of
  // `replacement`.
  void continueRequest(const PausedRequest& request, const Ref<NSURLRequest>& replacement);
  void answerRequest(const PausedRequest& request, const std::string& html);
  void cancelRequest(const PausedRequest& request);
  void continueResponse(const PausedResponse& response);
  // Opens the body of a paused response as a stream. `completion` gets an empty name if that fails.
  void openBody(const PausedResponse& response, std::function<void(const std::string& stream)> completion);
  struct StreamPart {
    std::string bytes;
    bool isLast;
  };
  void readStream(const std::string& stream, std::function<void(const std::optional<StreamPart>& part)> completion);
  void closeStream(const std::string& stream);

  void cancelDownload(const std::string& name);
  std::string extractDownload(const std::string& name);  // returns a file's contents, and removes the file

  // Appearance. `fitsPage` scales down pages that aren't made for small screens. Without a `color`, pages that set no
  // background are white.
  void setPageSize(CGSize size, double scale, bool fitsPage);
  void setBackgroundColor(const Ref<UIColor>& color);
  void enablePaintEvents();                                                 // for `pageDidPaint`
  void setSendsImages(bool sendsImages);                                    // for `imageDidArrive`
  void takeScreenshot(std::function<void(const String& jpeg)> completion);  // null if it fails

  // Scripts that are added to each document and frame before its own scripts. An isolated script shares the document,
  // but no variables with the page. A reporting script is isolated, and can call the function named `reporter` with a
  // dictionary as JSON, which causes `scriptDidReport`.
  void addScript(const char* script);
  void addIsolatedScript(const char* script);
  void addReportingScript(const char* reporter, const char* script);

  // Runs a script in the page. `completion` is called with false if the page can't respond.
  void runScript(const std::string& script, std::function<void(bool hasRun)> completion = nullptr,
                 IfPageIsBusy ifBusy = IfPageIsBusy::Wait);
  // Calls `completion` once the page responds, or if it can't respond. When it responds, listeners have been notified
  // of all its earlier events.
  void waitForPage(Completion completion, IfPageIsBusy ifBusy = IfPageIsBusy::Wait);

  // These functions run in the document of a `ScriptReport`, and see the variables of reporting scripts.
  void runScriptAsTapIn(int64_t document, const std::string& script);  // the page may then open windows, as after a tap
  void evaluateIn(int64_t document, const std::string& script, std::function<void(const String& result)> completion,
                  IfPageIsBusy ifBusy = IfPageIsBusy::Fail);
  // Passes the browser's ID of the element in `variable`, or an empty string. The ID is valid until `releaseElements`
  // is called for this variable, or until another document replaces this one.
  void findElement(int64_t document, const std::string& variable,
                   std::function<void(const std::string& element)> completion);
  void releaseElements(const std::string& variable);
  // Passes the frame of an element in the visible part of the page. This also works in frames of other sites, where
  // scripts can't compute it. `completion` isn't called if the element has no frame, or if the page can't respond.
  void locateElement(const std::string& element, std::function<void(CGRect frame)> completion);
  // Passes the page's zoom, or no value if the page can't respond.
  void measureZoom(std::function<void(std::optional<double> zoom)> completion);

  // Input. Positions are in the page's own points, so they must be divided by its zoom.
  enum class TouchPhase { Start, Move, End, Cancel };
  using Fingers = std::vector<std::pair<int64_t, CGPoint>>;  // IDs and positions of all fingers on the page
  void sendTouches(TouchPhase phase, const Fingers& fingers, double time, Completion completion = nullptr);
  void scrollByWheel(CGPoint position, CGPoint distance);
  void pressKey(const KeyInput& key);
  void waitForKeys(Completion completion);  // called once the page has handled all earlier keys
  void insertText(const String& text, Completion completion);
  void setComposedText(const String& text, NSRange selection, Completion completion);
  int64_t inputCount() const { return inputCount_; }  // number of touches and keys that have ended

 protected:
  void send(const char* command, const Dictionary& parameters = nullptr, Browser::Completion completion = nullptr,
            IfPageIsBusy ifBusy = IfPageIsBusy::Wait);
  void sendToBrowser(const char* command, const Dictionary& parameters, Browser::Completion completion = nullptr);
  static String resultOf(const Dictionary& evaluation);

  std::shared_ptr<Browser> browser_;  // null while the window is closed
  std::string name_, session_;        // empty until the browser has opened the window

 private:
  int64_t inputCount_ = 0;
};

// Returns a function that calls `function` with `object` and its own arguments. It does nothing if `object` has been
// destroyed meanwhile.
template <class T, class Function>
auto ifAlive(T* object, Function function) {
  return [weak = Weak<T>(object), function](auto&&... arguments) {
    if (auto alive = weak.get()) function(*alive, arguments...);
  };
}
