// Finds and saves persons in the device's address book.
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
  void reload();  // notifies observers that another program has changed the address book

  // These functions return lists of QWAddressBookPerson.
  Array allPeople() const;
  Array findAllPeopleWithAnyEmails() const;
  Array findPeopleWithEmails(const Array& emails) const;
  Array findPeopleWithFullName(const String& fullName) const;  // only the first match
  Array findPeopleWithNickName(const String& nickName) const;  // only the first match

  bool savePersonError(const Ref<QWAddressBookPerson>& person, Ref<NSError>* error = nullptr);

 private:
  template <class F>
  Array findPeople(F matches, bool onlyFirst = false) const;
  Ref<AddressBook> addressBook_;
};
