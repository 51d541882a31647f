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
static String told(const QString& text) { return text.isEmpty() ? String() : String(text.toStdString()); }
static QString copied() {
  return QGuiApplication::clipboard()->text().remove(QChar::ByteOrderMark).replace("\r\n", "\n").replace('\r', '\n');
}
String UIPasteboard::string() const { return told(copied()); }
// Whoever copies a whole line has its end, too, and the tabs of a table. Pages, mails and documents hold places where a
// word may break, marks for the direction of a text, and spaces where no line breaks.
String UIPasteboard::line() const {
  static const QRegularExpression unseen(
      R"([\x{ad}\x{200b}\x{200e}\x{200f}\x{202a}-\x{202e}\x{2060}\x{2066}-\x{2069}])"),
      around(R"(^[\n\t\x{a0}\x{202f}]+|[\n\t\x{a0}\x{202f}]+$)"), within(R"([\n\t\x{a0}\x{202f}])");
  return told(copied().remove(unseen).remove(around).replace(within, " "));
}
void UIPasteboard::setString(String string) {
  change("string",
         [&] { QGuiApplication::clipboard()->setText(string ? QString::fromStdString(string->utf8()) : QString()); });
}
