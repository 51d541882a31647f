#include "platform/UIKit/Device/UIPasteboard.h"

#include <QClipboard>
#include <QGuiApplication>

#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(UIPasteboard)

Ref<UIPasteboard> UIPasteboard::generalPasteboard() {
  static auto& general = *new Ref<UIPasteboard>(make<UIPasteboard>());
  return general;
}
String UIPasteboard::string() const {
  auto text = QGuiApplication::clipboard()->text().replace("\r\n", "\n").replace('\r', '\n');
  return text.isEmpty() ? String() : String(text.toStdString());
}
void UIPasteboard::setString(String string) {
  change("string",
         [&] { QGuiApplication::clipboard()->setText(string ? QString::fromStdString(string->utf8()) : QString()); });
}
