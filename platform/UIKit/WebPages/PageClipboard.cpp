#include "platform/UIKit/WebPages/PageClipboard.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"

IMPLEMENT(PageClipboard)

// Reports copied text twice: before and after the page's own handlers, which may replace the selected text. The last
// report counts.
static constexpr char reporter[] = "reportCopy", watcher[] = R"js({
  const copies = event => {
    const isSecret = getComputedStyle(event.composedPath()[0]).webkitTextSecurity != 'none';
    const text = event.clipboardData.getData('text/plain') || (isSecret ? '' : getSelection().toString());
    if (text) reportCopy(JSON.stringify({text}));
  };
  for (const kind of ['copy', 'cut'])
    for (const isFirst of [true, false]) addEventListener(kind, copies, isFirst);
})js";

void PageClipboard::windowOpens() { watchPages(reporter, watcher); }
void PageClipboard::hears(const std::string& event, const Dictionary& values) {
  if (auto told = reportIn(event, values, reporter))
    UIPasteboard::generalPasteboard()->setString(as<NSString>(told["text"]));
}
