#include "platform/UIKit/WebPages/PageClipboard.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"

IMPLEMENT(PageClipboard)

// Reports copied text before and after the page's own handlers run. They may replace the text, so the last report
// counts. They may also stop the event, so that there is only the first report. The last listener is added anew for
// each event, since the page may have added its own handlers to the window meanwhile.
static constexpr char reporter[] = "reportCopy", script[] = R"js({
  const report = event => {
    const isSecret = getComputedStyle(event.composedPath()[0]).webkitTextSecurity != 'none';
    const text = event.clipboardData.getData('text/plain') || (isSecret ? '' : getSelection().toString());
    if (text) reportCopy(JSON.stringify({text}));
  };
  const reportTwice = event => {
    report(event);
    removeEventListener(event.type, report);
    addEventListener(event.type, report);
  };
  for (const type of ['copy', 'cut']) addEventListener(type, reportTwice, true);
})js";

void PageClipboard::windowWillOpen() { window_->addReportingScript(reporter, script); }
void PageClipboard::scriptDidReport(const ScriptReport& report) {
  if (report.function == reporter) UIPasteboard::generalPasteboard()->setString(as<NSString>(report.values["text"]));
}
