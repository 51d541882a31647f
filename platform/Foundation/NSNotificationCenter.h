// Delivers notifications to observers, immediately and on the posting thread. Retains neither observers nor senders.
#pragma once
#include "platform/Foundation/NSNotification.h"

class NSNotificationCenter : public NSObject {
  OBJECT(NSNotificationCenter, NSObject)
  NSNotificationCenter();
  static Ref<NSNotificationCenter> defaultCenter();

  // A null name stands for all names, a null object for all senders. The operation receives the notification as its
  // argument.
  void addObserverSelectorNameObject(const Object& observer, Selector selector, const String& name,
                                     const Object& object);
  // The block is called until the returned object is destroyed.
  [[nodiscard]] Object addObserverForNameObjectUsingBlock(const String& name, const Object& object,
                                                          std::function<void(const Ref<NSNotification>&)> block);
  void removeObserver(const Object& observer) { removeObserverNameObject(observer, nullptr, nullptr); }
  void removeObserverNameObject(const Object& observer, const String& name, const Object& object);

  void postNotification(const Ref<NSNotification>& notification);
  void postNotificationNameObject(const String& name, const Object& object) {
    postNotificationNameObjectUserInfo(name, object, nullptr);
  }
  void postNotificationNameObjectUserInfo(const String& name, const Object& object, const Dictionary& userInfo) {
    postNotification(make<NSNotification>(name, object, userInfo));
  }

 protected:
  ~NSNotificationCenter() override;

 private:
  struct Registrations;
  std::unique_ptr<Registrations> registrations_;
};
