// The people that the device knows.
#pragma once
#include "framework/Classes/AdressBook/QWAddressBookPerson.h"
#include "platform/AddressBook/AddressBook.h"

inline constexpr char QWAddressBookHasBeenModifiedExternallyNotification[] =
    "QWAddressBookHasBeenModifiedExternallyNotification";

class QWAddressBook : public NSObject {
  OBJECT(QWAddressBook, NSObject)
  static Ref<QWAddressBook> defaultAddressBook();
  void init() override;

  const Ref<AddressBook>& addressBook() const { return addressBook_; }
  void reload();  // tells that somebody else has changed it

  // Lists of persons.
  Array allPeople() const;
  Array findAllPeopleWithAnyEmails() const;
  Array findPeopleWithEmails(const Array& emails) const;
  Array findPeopleWithFullName(const String& fullName) const;  // the first one
  Array findPeopleWithNickName(const String& nickName) const;  // the first one

  bool savePersonError(const Ref<QWAddressBookPerson>& person, Ref<NSError>* error = nullptr);

 private:
  template <class F>
  Array findPeople(F fits, bool onlyFirst = false) const;
  Ref<AddressBook> addressBook_;
};
