#include "platform/UIKit/WebPages/PageClipboard.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"

IMPLEMENT(PageClipboard)

// Reports copied text twice: before and after the page's own handlers, which may replace the selected text. The last
// report counts.
static constexpr char reporter[] = "reportCopy", script[] = R"js({
  const report = event => {
    const isSecret = getComputedStyle(event.composedPath()[0]).webkitTextSecurity != 'none';
    const text = event.clipboardData.getData('text/plain') || (isSecret ? '' : getSelection().toString());
    if (text) reportCopy(JSON.stringify({text}));
  };
  for (const type of ['copy', 'cut'])
    for (const isCapturing of [true, false]) addEventListener(type, report, isCapturing);
})js";

void PageClipboard::windowWillOpen() { window_->addReportingScript(reporter, script); }
void PageClipboard::scriptDidReport(const ScriptReport& report) {
  if (report.function == reporter) UIPasteboard::generalPasteboard()->setString(as<NSString>(report.values["text"]));
}
