#include "framework/Classes/Network/QWNetworkActivityManager.h"

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QWNetworkActivityManager)

Ref<QWNetworkActivityManager> QWNetworkActivityManager::defaultManager() {
  static auto& manager = *new Ref<QWNetworkActivityManager>(make<QWNetworkActivityManager>());
  return manager;
}

void QWNetworkActivityManager::addNetworkActivityForObject(const Object& object) {
  DispatchQueue::mainQueue()->async([this, address = object.root(), weak = Weak<NSObject>(object)] {
    if (active_.empty()) UIApplication::sharedApplication()->setNetworkActivityIndicatorVisible(true);
    active_.emplace(address, weak);
  });
}
void QWNetworkActivityManager::removeNetworkActivityForObject(const Object& object) {
  DispatchQueue::mainQueue()->async([this, address = object.root()] {
    active_.erase(address);
    if (active_.empty()) UIApplication::sharedApplication()->setNetworkActivityIndicatorVisible(false);
  });
}

String QWNetworkActivityManager::description() const {
  std::string text = "QWNetworkActivityManager objects : {\n";
  for (auto& [address, weak] : active_)
    if (auto object = weak.get()) text += object->description()->utf8() + "\n";
  return text + "}\n";
}
