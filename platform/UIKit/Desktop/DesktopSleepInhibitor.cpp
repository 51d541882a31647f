#include "platform/UIKit/Desktop/DesktopSleepInhibitor.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusPendingReply>
#include <atomic>
#include <limits>
#include <thread>

// Services that can turn the screen off. A desktop has one or several of them, so all of them get the request to keep
// it on.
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

static QDBusPendingCall callService(const Service& service, const char* operation, const QVariantList& arguments) {
  auto path = "/" + QString(service.interface).replace('.', '/');
  auto message = QDBusMessage::createMethodCall(service.name, path, service.interface, operation);
  message.setArguments(arguments);
  message.setAutoStartService(false);
  // There is no timeout, because the number in the reply is needed to end the request.
  constexpr int noTimeout = std::numeric_limits<int>::max();
  return QDBusConnection::sessionBus().asyncCall(message, noTimeout);
}
static QDBusPendingCall requestScreenOn(const Service& service) {
  const QVariant application = QCoreApplication::applicationName(), reason = "In use";
  constexpr uint noWindow = 0, sleep = 4, idleness = 8;
  if (service.wantsDetails) return callService(service, "Inhibit", {application, noWindow, reason, sleep | idleness});
  return callService(service, "Inhibit", {application, reason});
}
// Ends a request. The call contains the number from the reply, which may not have arrived yet.
static void endRequest(const Service& service, const QDBusPendingCall& request) {
  auto watcher = new QDBusPendingCallWatcher(request);
  QObject::connect(watcher, &QDBusPendingCallWatcher::finished, [&service, watcher] {
    QDBusPendingReply<uint> number = *watcher;
    if (number.isValid()) callService(service, service.end, {number.value()});
    watcher->deleteLater();
  });
}

// Connects on another thread, because connecting blocks forever if the bus accepts the connection but never answers.
static bool isBusConnected() {
  static std::atomic<bool> isConnected;
  [[maybe_unused]] static const bool connects = [] {
    std::thread([] { isConnected = QDBusConnection::sessionBus().isConnected(); }).detach();
    return true;
  }();
  return isConnected;
}

void DesktopSleepInhibitor::setActive(bool on) {
  if (isActive_ == on || (on && !isBusConnected())) return;
  isActive_ = on;
  for (auto& end : std::exchange(endRequests_, {})) end();
  if (!on) return;
  for (auto& service : services)
    endRequests_.push_back([&service, request = requestScreenOn(service)] { endRequest(service, request); });
}
