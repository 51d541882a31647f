// Tells observers at once, on the posting thread, what happened. It owns neither observers nor senders.
#pragma once
#include "platform/Foundation/NSNotification.h"

class NSNotificationCenter : public NSObject {
  OBJECT(NSNotificationCenter, NSObject)
  NSNotificationCenter();
  static Ref<NSNotificationCenter> defaultCenter();

  // No name stands for every name, no object for any sender. The operation gets the notification.
  void addObserverSelectorNameObject(const Object& observer, Selector selector, const String& name,
                                     const Object& object);
  // Dropping the result ends it.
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
