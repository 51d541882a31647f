// Scales a person's picture in the background.
#pragma once
#include <mutex>

#include "framework/Classes/AdressBook/QWAddressBookPerson.h"

class QWAddressBookPersonImageLoader : public NSObject {
  OBJECT(QWAddressBookPersonImageLoader, NSObject)
  void init() override {}
  void init(const Ref<QWAddressBookPerson>& person) { setPerson(person); }

  PROPERTY(Ref<QWAddressBookPerson>, person, setPerson)
  // The whole picture, stretched to the size. It arrives on the main thread, unless the loader was cancelled.
  void loadImageWithSizeCompletion(CGSize size, std::function<void(const Ref<UIImage>&)> completion);
  void cancel();
  bool hasBeenCancelled() const;

 private:
  mutable std::mutex lock_;
  bool hasBeenCancelled_ = false;
};
