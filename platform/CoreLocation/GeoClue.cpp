#include "platform/CoreLocation/GeoClue.h"

#include <QDBusConnection>
#include <QDBusInterface>
#include <QDBusReply>
#include <QTimer>

#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/Values/NSString.h"

static constexpr char service[] = "org.freedesktop.GeoClue2";
static constexpr char clientInterface[] = "org.freedesktop.GeoClue2.Client";

static QDBusInterface at(const QString& path, const char* interface) {
  return QDBusInterface(service, path, interface, QDBusConnection::systemBus());
}

struct GeoClueClient {
  explicit GeoClueClient(const QString& path)
      : path(path), client(service, path, clientInterface, QDBusConnection::systemBus()) {
    // Signals of the bus reach declared slots only. The timer's own stands for one.
    news.setSingleShot(true);
    QDBusConnection::systemBus().connect(service, path, clientInterface, "LocationUpdated", &news, SLOT(start()));
  }
  QString path;
  QDBusInterface client;
  QTimer news;
};

bool GeoClue::isEnabled() {
  auto bus = QDBusConnection::systemBus();
  return bus.isConnected() && at("/org/freedesktop/GeoClue2/Manager", "org.freedesktop.GeoClue2.Manager").isValid();
}

void GeoClue::start(double distanceFilter) {
  constexpr double aroundTheEarth = 4e7;
  bool isRunning = client_ != nullptr;
  if (!isRunning) createClient();
  if (!client_) return;
  client_->client.setProperty("DistanceThreshold", uint(std::min(distanceFilter, aroundTheEarth)));
  if (isRunning) return client_->news.start();
  if (client_->client.call("Start").type() == QDBusMessage::ErrorMessage) reportDenied();
}
void GeoClue::createClient() {
  if (!isEnabled()) return;
  QDBusReply<QDBusObjectPath> made =
      at("/org/freedesktop/GeoClue2/Manager", "org.freedesktop.GeoClue2.Manager").call("GetClient");
  if (!made.isValid()) return reportDenied();
  client_ = std::make_shared<GeoClueClient>(made.value().path());
  QObject::connect(&client_->news, &QTimer::timeout, [this] { reportLatestLocation(); });
  if (auto application = NSBundle::mainBundle()->bundleIdentifier())
    client_->client.setProperty("DesktopId", QString::fromStdString(application->utf8()));
}
void GeoClue::stop() {
  if (client_) client_->client.call(QDBus::NoBlock, "Stop");
  client_.reset();
}

void GeoClue::reportLatestLocation() {
  if (!client_) return;
  auto path = client_->client.property("Location").value<QDBusObjectPath>().path();
  auto place = at(path, "org.freedesktop.GeoClue2.Location");
  if (place.isValid())
    notifyLocation(make<CLLocation>(place.property("Latitude").toDouble(), place.property("Longitude").toDouble()));
}
void GeoClue::reportDenied() {
  client_.reset();
  // Later, since whoever hears of it may start again.
  DispatchQueue::mainQueue()->async([] { notifyFailure(make<NSError>(kCLErrorDomain, kCLErrorDenied)); });
}
