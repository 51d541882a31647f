#include "platform/UIKit/WebPages/PageClipboard.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"

IMPLEMENT(PageClipboard)

// Reports copied text before and after the page's own handlers run. They may replace the text, so the last report
// counts. They may also stop the event at any node, so each node on its way gets a listener. This listener is added
// again for each event, so that it runs after the handlers that the page has added meanwhile.
static constexpr char reporter[] = "reportCopy", script[] = R"js({
  let reportedText;
  const report = event => {
    const isSecret = getComputedStyle(event.composedPath()[0]).webkitTextSecurity != 'none';
    const text = event.clipboardData.getData('text/plain') || (isSecret ? '' : getSelection().toString());
    if (text && text != reportedText) reportCopy(JSON.stringify({text: reportedText = text}));
  };
  const reportAtEachNode = event => {
    reportedText = null;
    report(event);
    for (const node of event.composedPath())
      for (const isCapturing of [true, false]) {
        node.removeEventListener(event.type, report, isCapturing);
        node.addEventListener(event.type, report, isCapturing);
      }
  };
  for (const type of ['copy', 'cut']) addEventListener(type, reportAtEachNode, true);
})js";

void PageClipboard::windowWillOpen() { window_->addReportingScript(reporter, script); }
void PageClipboard::scriptDidReport(const ScriptReport& report) {
  if (report.function == reporter) UIPasteboard::generalPasteboard()->setString(as<NSString>(report.values["text"]));
}
