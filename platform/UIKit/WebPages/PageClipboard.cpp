#include "platform/UIKit/WebPages/PageClipboard.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"

IMPLEMENT(PageClipboard)

// Notifies the script below when a page's handler puts text on the clipboard. A listener of its own would miss that if
// the handler stops the event.
static constexpr char notifier[] = R"js({
  const {Event, dispatchEvent, Reflect: {apply}} = window;  // a page may have variables with these names
  for (const [{prototype}, name] of [[DataTransfer, 'setData'], [DataTransferItemList, 'add']])
    prototype[name] = new Proxy(prototype[name], {
      apply(set, data, values) {
        const result = apply(set, data, values);
        apply(dispatchEvent, window, [new Event('clipboardtext')]);
        return result;
      }
    });
})js";

// Reports the selected text before the page's own handlers run, and then each text with which they replace it, so the
// last report counts. Only the viewer may copy: the page can create these events itself, and send an earlier one again,
// but they aren't trusted then.
static constexpr char reporter[] = "reportCopy", script[] = R"js({
  let copying = null;
  const report = () => {
    const isSecret = getComputedStyle(copying.composedPath()[0]).webkitTextSecurity != 'none';
    const text = copying.clipboardData.getData('text/plain') || (isSecret ? '' : getSelection().toString());
    if (text) reportCopy(JSON.stringify({text}));
  };
  for (const type of ['copy', 'cut']) addEventListener(type, event => {
    if (!event.isTrusted) return;
    copying = event;
    report();
  }, true);
  addEventListener('clipboardtext', () => copying?.isTrusted && copying.eventPhase && report());
})js";

void PageClipboard::windowWillOpen() {
  window_->addScript(notifier);
  window_->addReportingScript(reporter, script);
}
void PageClipboard::scriptDidReport(const ScriptReport& report) {
  if (report.function == reporter) UIPasteboard::generalPasteboard()->setString(as<NSString>(report.values["text"]));
}
