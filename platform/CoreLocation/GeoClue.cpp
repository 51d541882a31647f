/*
 * Gets the device's position from the desktop's GeoClue service over the system bus. `start` asks
 * the service's manager for a client object, sets its properties and calls its `Start`. Each
 * `LocationUpdated` signal then starts a timer, and its timeout reads the client's current
 * location and passes it to the managers. `client_` is what marks the source as running, so `stop`
 * and a refusal both clear it.
 */
#include "platform/CoreLocation/GeoClue.h"

#include <QDBusConnection>
#include <QDBusInterface>
#include <QDBusReply>
#include <QTimer>
#include <algorithm>

#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/Values/NSString.h"

static constexpr char service[] = "org.freedesktop.GeoClue2";
static constexpr char clientInterface[] = "org.freedesktop.GeoClue2.Client";

static QDBusInterface interfaceAt(const QString& path, const char* interface) {
  return QDBusInterface(service, path, interface, QDBusConnection::systemBus());
}

// The timer keeps its default interval of 0, so it fires on the next pass of the event loop.
// Signals that arrive before then restart it and lead to a single report.
struct GeoClueClient {
  explicit GeoClueClient(const QString& path)
      : path(path), client(service, path, clientInterface, QDBusConnection::systemBus()) {
    // The bus can only call declared slots. The timer's slot `start` is one, and the timer then reports the location.
    updateTimer.setSingleShot(true);
    QDBusConnection::systemBus().connect(service, path, clientInterface, "LocationUpdated", &updateTimer,
                                         SLOT(start()));
  }
  QString path;
  QDBusInterface client;
  QTimer updateTimer;
};

bool GeoClue::isEnabled() {
  auto bus = QDBusConnection::systemBus();
  return bus.isConnected() &&
         interfaceAt("/org/freedesktop/GeoClue2/Manager", "org.freedesktop.GeoClue2.Manager").isValid();
}

void GeoClue::start(double distanceFilter) {
  constexpr double aroundTheEarth = 4e7;
  bool isRunning = client_ != nullptr;
  if (!isRunning) createClient();
  if (!client_) return;
  // The limit keeps the conversion to `uint` in range: an infinite filter becomes 40000000.
  client_->client.setProperty("DistanceThreshold", uint(std::min(distanceFilter, aroundTheEarth)));
  // The service is already started, so this only schedules a report of the current location, after
  // the caller has returned.
  if (isRunning) return client_->updateTimer.start();
  if (client_->client.call("Start").type() == QDBusMessage::ErrorMessage) reportDenied();
}
void GeoClue::createClient() {
  // `client_` stays null here, and `start` then returns without reporting a failure.
  if (!isEnabled()) return;
  QDBusReply<QDBusObjectPath> clientPath =
      interfaceAt("/org/freedesktop/GeoClue2/Manager", "org.freedesktop.GeoClue2.Manager").call("GetClient");
  if (!clientPath.isValid()) return reportDenied();
  client_ = std::make_shared<GeoClueClient>(clientPath.value().path());
  // The timer belongs to the client, so this connection ends when `client_` is reset.
  QObject::connect(&client_->updateTimer, &QTimer::timeout, [this] { reportLatestLocation(); });
  if (auto application = NSBundle::mainBundle()->bundleIdentifier())
    client_->client.setProperty("DesktopId", QString::fromStdString(application->utf8()));
}
void GeoClue::stop() {
  // Doesn't wait for a reply. The reset then destroys the timer, which also drops a report that is
  // still due.
  if (client_) client_->client.call(QDBus::NoBlock, "Stop");
  client_.reset();
}

void GeoClue::reportLatestLocation() {
  if (!client_) return;
  auto path = client_->client.property("Location").value<QDBusObjectPath>().path();
  auto location = interfaceAt(path, "org.freedesktop.GeoClue2.Location");
  if (location.isValid())
    notifyLocation(
        make<CLLocation>(location.property("Latitude").toDouble(), location.property("Longitude").toDouble()));
}
void GeoClue::reportDenied() {
  // Cleared first, so that the next `start` requests a new client instead of taking this one as
  // running.
  client_.reset();
  // Deferred, because a delegate may call `start` again when it is notified.
  DispatchQueue::mainQueue()->async([] { notifyFailure(make<NSError>(kCLErrorDomain, kCLErrorDenied)); });
}
