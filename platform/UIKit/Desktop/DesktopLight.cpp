#include "platform/UIKit/Desktop/DesktopLight.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusPendingReply>
#include <atomic>
#include <limits>
#include <thread>

// A desktop has one of these or several, and each of them may turn the screen off: all are asked.
namespace {
struct Service {
  const char *name, *interface, *end;
  bool wantsDetails = false;
};
}  // namespace
static constexpr Service services[] = {
    {"org.freedesktop.ScreenSaver", "org.freedesktop.ScreenSaver", "UnInhibit"},
    {"org.freedesktop.PowerManagement", "org.freedesktop.PowerManagement.Inhibit", "UnInhibit"},
    {"org.gnome.SessionManager", "org.gnome.SessionManager", "Uninhibit", true}};

static QDBusPendingCall call(const Service& service, const char* operation, const QVariantList& arguments) {
  auto path = "/" + QString(service.interface).replace('.', '/');
  auto message = QDBusMessage::createMethodCall(service.name, path, service.interface, operation);
  message.setArguments(arguments);
  message.setAutoStartService(false);
  constexpr int endless = std::numeric_limits<int>::max();  // the answer is needed however late it comes
  return QDBusConnection::sessionBus().asyncCall(message, endless);
}
static QDBusPendingCall begin(const Service& service) {
  const QVariant application = QCoreApplication::applicationName(), reason = "In use";
  constexpr uint noWindow = 0, sleep = 4, idleness = 8;
  if (service.wantsDetails) return call(service, "Inhibit", {application, noWindow, reason, sleep | idleness});
  return call(service, "Inhibit", {application, reason});
}
// Only the answer tells how to end a request, and it may still be under way.
static void end(const Service& service, const QDBusPendingCall& request) {
  auto answer = new QDBusPendingCallWatcher(request);
  QObject::connect(answer, &QDBusPendingCallWatcher::finished, [&service, answer] {
    QDBusPendingReply<uint> number = *answer;
    if (number.isValid()) call(service, service.end, {number.value()});
    answer->deleteLater();
  });
}

// A bus that accepts and never answers would hold up whoever connects to it, without end.
static bool isBusThere() {
  static std::atomic<bool> isThere;
  [[maybe_unused]] static const bool connects = [] {
    std::thread([] { isThere = QDBusConnection::sessionBus().isConnected(); }).detach();
    return true;
  }();
  return isThere;
}

void DesktopLight::setKeptOn(bool on) {
  if (isKeptOn_ == on || (on && !isBusThere())) return;
  isKeptOn_ = on;
  for (auto& end : std::exchange(endRequests_, {})) end();
  if (!on) return;
  for (auto& service : services)
    endRequests_.push_back([&service, request = begin(service)] { end(service, request); });
}
