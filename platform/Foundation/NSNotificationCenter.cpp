#include "platform/Foundation/NSNotificationCenter.h"

#include <algorithm>
#include <mutex>

#include "platform/Foundation/RunLoops/NSObject+Performing.h"

IMPLEMENT(NSNotificationCenter)

namespace {

struct Registration {
  Weak<NSObject> observer;
  Selector selector;
  String name;
  Weak<NSObject> sender;
  std::atomic<bool> withdrawn{false};

  bool wants(const NSNotification& n) const {
    return (!name || equal(name, n.name())) && (!sender.wasSet() || sender.pointsTo(n.object().root()));
  }
};

class BlockObserver : public NSObject {
  OBJECT(BlockObserver, NSObject)
  void init(std::function<void(const Ref<NSNotification>&)> block) { block_ = std::move(block); }
  void run(const Ref<NSNotification>& notification) { block_(notification); }
  OPERATION("run:", run)

 private:
  std::function<void(const Ref<NSNotification>&)> block_;
};
IMPLEMENT(BlockObserver)

}  // namespace

struct NSNotificationCenter::Registrations {
  std::mutex lock;
  std::vector<std::shared_ptr<Registration>> all;

  void add(const std::shared_ptr<Registration>& registration) {
    std::vector<Object> kept;  // until the lock is open: one may lose its last owner here
    std::lock_guard guard(lock);
    if (all.size() >= limit) forgetThoseGone(kept);
    all.push_back(registration);
  }
  void withdraw(Passing<bool(const Registration&)> chosen) {
    std::lock_guard guard(lock);
    std::erase_if(all, [&](auto& r) { return chosen(*r) && (r->withdrawn = true); });
  }

 private:
  // Few say that they go, and some notices are never posted.
  void forgetThoseGone(std::vector<Object>& kept) {
    std::erase_if(all, [&](auto& r) {
      kept.push_back(r->observer.get());
      return !kept.back();
    });
    limit = std::max<size_t>(256, 2 * all.size());
  }
  size_t limit = 256;
};

NSNotificationCenter::NSNotificationCenter() : registrations_(std::make_unique<Registrations>()) {}
NSNotificationCenter::~NSNotificationCenter() {}

Ref<NSNotificationCenter> NSNotificationCenter::defaultCenter() {
  static auto& center = *new Ref<NSNotificationCenter>(make<NSNotificationCenter>());
  return center;
}

void NSNotificationCenter::addObserverSelectorNameObject(const Object& observer, Selector selector, const String& name,
                                                         const Object& object) {
  registrations_->add(std::make_shared<Registration>(observer, selector, name, object));
}
Object NSNotificationCenter::addObserverForNameObjectUsingBlock(const String& name, const Object& object,
                                                                std::function<void(const Ref<NSNotification>&)> block) {
  auto observer = make<BlockObserver>(std::move(block));
  addObserverSelectorNameObject(observer, "run:", name, object);
  return observer;
}
void NSNotificationCenter::removeObserverNameObject(const Object& observer, const String& name, const Object& object) {
  registrations_->withdraw([&](const Registration& r) {
    return r.observer.pointsTo(observer.root()) && (!name || equal(name, r.name)) &&
           (!object || r.sender.pointsTo(object.root()));
  });
}

void NSNotificationCenter::postNotification(const Ref<NSNotification>& notification) {
  std::vector<std::shared_ptr<Registration>> told;
  {
    std::lock_guard guard(registrations_->lock);
    std::copy_if(registrations_->all.begin(), registrations_->all.end(), std::back_inserter(told),
                 [&](auto& r) { return r->wants(*notification); });
  }
  for (auto& r : told) {
    if (r->withdrawn) continue;  // by an observer told before
    if (auto observer = r->observer.get())
      performSelectorWithObject(observer, r->selector, notification);
    else
      registrations_->withdraw([&](const Registration& other) { return &other == r.get(); });
  }
}
