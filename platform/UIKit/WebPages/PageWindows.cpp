#include "platform/UIKit/WebPages/PageWindows.h"

#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/PageLoads.h"

IMPLEMENT(PageWindows)

void PageWindows::hears(const std::string& event, const Dictionary& values) {
  if (event != "Page.windowOpen") return;
  auto isWanted = as<NSNumber>(values["userGesture"]);
  auto address = textIn(values, "url");
  if (isWanted && isWanted->boolValue() && PageLoads::isOfPage(address))
    window_->send("Runtime.evaluate",
                  dictionaryOf({{"expression", "location.href=" + NSJSONSerialization::quoted(address)}}));
}
