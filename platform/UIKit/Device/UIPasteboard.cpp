#include "platform/UIKit/Device/UIPasteboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QRegularExpression>

#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(UIPasteboard)

Ref<UIPasteboard> UIPasteboard::generalPasteboard() {
  static auto& general = *new Ref<UIPasteboard>(make<UIPasteboard>());
  return general;
}
static String stringOrNull(const QString& text) { return text.isEmpty() ? String() : String(text.toStdString()); }
static QString clipboardText() {
  return QGuiApplication::clipboard()->text().remove(QChar::ByteOrderMark).replace("\r\n", "\n").replace('\r', '\n');
}
String UIPasteboard::string() const { return stringOrNull(clipboardText()); }
// Removes line breaks, tabs and no-break spaces around the copied text, and replaces those inside it with spaces. Also
// removes invisible characters that web pages and documents contain, such as soft hyphens and direction marks.
String UIPasteboard::line() const {
  static const QRegularExpression invisible(
      R"([\x{ad}\x{200b}\x{200e}\x{200f}\x{202a}-\x{202e}\x{2060}\x{2066}-\x{2069}])"),
      outer(R"(^[\n\t\x{a0}\x{202f}]+|[\n\t\x{a0}\x{202f}]+$)"), inner(R"([\n\t\x{a0}\x{202f}])");
  return stringOrNull(clipboardText().remove(invisible).remove(outer).replace(inner, " "));
}
void UIPasteboard::setString(String string) {
  change("string",
         [&] { QGuiApplication::clipboard()->setText(string ? QString::fromStdString(string->utf8()) : QString()); });
}
