// Copies text from a web page to the device's pasteboard, since other applications can't see the browser's own
// clipboard.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageClipboard : public WebPagePart {
  OBJECT(PageClipboard, WebPagePart)
  void windowWillOpen() override;
  void scriptDidReport(const ScriptReport& report) override;
};
