// Loads a person's image and scales it on a background thread.
#pragma once
#include <mutex>

#include "framework/Classes/AdressBook/QWAddressBookPerson.h"

class QWAddressBookPersonImageLoader : public NSObject {
  OBJECT(QWAddressBookPersonImageLoader, NSObject)
  void init() override {}
  void init(const Ref<QWAddressBookPerson>& person) { setPerson(person); }

  PROPERTY(Ref<QWAddressBookPerson>, person, setPerson)
  // Stretches the image to `size`. `completion` is called on the main thread, with null if the person has no image. It
  // isn't called if the loader is cancelled before the image is ready.
  void loadImageWithSizeCompletion(CGSize size, std::function<void(const Ref<UIImage>&)> completion);
  void cancel();
  bool hasBeenCancelled() const;

 private:
  mutable std::mutex lock_;
  bool hasBeenCancelled_ = false;
};
