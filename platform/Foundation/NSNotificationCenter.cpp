/*
 * Passes notifications on to the observers registered for them. Registrations refer to observers
 * and senders weakly, and a mutex guards their list. Posting copies the matching registrations
 * under the lock and calls the observers after releasing it, so they can add, remove or post
 * themselves. Blocks are wrapped in an observer object and take the same path.
 */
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
  // Atomic because postNotification reads it without the lock, while another thread may be
  // removing the registration.
  std::atomic<bool> isRemoved{false};

  // A registration without a name accepts every name, and one whose sender was never set accepts
  // every object.
  bool matches(const NSNotification& n) const {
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
  std::vector<std::shared_ptr<Registration>> registrations;

  void add(const std::shared_ptr<Registration>& registration) {
    // May hold the last reference to an observer, so it is destroyed after the lock has been released.
    std::vector<Object> retained;
    std::lock_guard guard(lock);
    // Cleans up before adding, and only when the list has reached its limit, so most calls don't
    // search it.
    if (registrations.size() >= limit) removeDestroyedObservers(retained);
    registrations.push_back(registration);
  }
  void removeMatching(FunctionRef<bool(const Registration&)> isChosen) {
    std::lock_guard guard(lock);
    // The single `=` is intended: it marks a chosen registration for posts that have already
    // copied it. `isChosen` runs under the lock, so it must not call back into this object.
    std::erase_if(registrations, [&](auto& r) { return isChosen(*r) && (r->isRemoved = true); });
  }

 private:
  // Removes observers that were destroyed without being removed first. Posting also removes them, but only those that
  // observe the posted notification.
  void removeDestroyedObservers(std::vector<Object>& retained) {
    std::erase_if(registrations, [&](auto& r) {
      // Even a brief reference may turn out to be the last one. Releasing it here could run a
      // destructor that removes its observer, which would wait for the lock that this thread
      // holds.
      retained.push_back(r->observer.get());
      return !retained.back();
    });
    // With 300 registrations left, the next cleanup comes at 600; with 100, at 256.
    limit = std::max<size_t>(256, 2 * registrations.size());
  }
  size_t limit = 256;
};

NSNotificationCenter::NSNotificationCenter() : registrations_(std::make_unique<Registrations>()) {}
// Defined here, where Registrations is complete, as unique_ptr needs that to delete it.
NSNotificationCenter::~NSNotificationCenter() {}

Ref<NSNotificationCenter> NSNotificationCenter::defaultCenter() {
  static auto& center = *new Ref<NSNotificationCenter>(make<NSNotificationCenter>());
  return center;
}

void NSNotificationCenter::addObserverSelectorNameObject(const Object& observer, Selector selector, const String& name,
                                                         const Object& object) {
  registrations_->add(std::make_shared<Registration>(observer, selector, name, object));
}
// The caller must keep the returned object, since the registration doesn't keep it alive. It is
// also what removeObserverNameObject expects.
Object NSNotificationCenter::addObserverForNameObjectUsingBlock(const String& name, const Object& object,
                                                                std::function<void(const Ref<NSNotification>&)> block) {
  auto observer = make<BlockObserver>(std::move(block));
  addObserverSelectorNameObject(observer, "run:", name, object);
  return observer;
}
// Null for `name` or `object` leaves that condition out; with both null, all registrations of the
// observer are removed.
void NSNotificationCenter::removeObserverNameObject(const Object& observer, const String& name, const Object& object) {
  registrations_->removeMatching([&](const Registration& r) {
    return r.observer.pointsTo(observer.root()) && (!name || equal(name, r.name)) &&
           (!object || r.sender.pointsTo(object.root()));
  });
}

void NSNotificationCenter::postNotification(const Ref<NSNotification>& notification) {
  std::vector<std::shared_ptr<Registration>> recipients;
  {
    std::lock_guard guard(registrations_->lock);
    std::copy_if(registrations_->registrations.begin(), registrations_->registrations.end(),
                 std::back_inserter(recipients), [&](auto& r) { return r->matches(*notification); });
  }
  for (auto& r : recipients) {
    if (r->isRemoved) continue;  // an observer that was called before has removed this one
    // The strong reference keeps the observer alive during the call. If it has been destroyed,
    // exactly this registration is removed, found by its address.
    if (auto observer = r->observer.get())
      performSelectorWithObject(observer, r->selector, notification);
    else
      registrations_->removeMatching([&](const Registration& other) { return &other == r.get(); });
  }
}
