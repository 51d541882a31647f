/*
 * Searches the platform's address book by walking through its records, and saves persons to it.
 * The public queries differ only in the predicate that they give to findPeople(), which wraps each
 * record it visits in a new person and collects the matches. Saving goes the other way: it takes
 * the record out of a person and hands it to the same address book. Changes from outside arrive in
 * a callback and leave as a notification.
 */
#include "framework/Classes/AdressBook/QWAddressBook.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Collections/NSArray+QWNSArrayAdditions.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QWAddressBook)

Ref<QWAddressBook> QWAddressBook::defaultAddressBook() { return sharedInstance<QWAddressBook>(); }

void QWAddressBook::init() {
  addressBook_ = make<AddressBook>();
  addressBook_->setExternalChangeCallback([this] { reload(); });
}
void QWAddressBook::reload() {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWAddressBookHasBeenModifiedExternallyNotification,
                                                                    this);
}

template <class F>
Array QWAddressBook::findPeople(F matches, bool onlyFirst) const {
  auto found = make<NSMutableArray>();
  for (auto& record : addressBook_->allPeople())
    if (auto person = QWAddressBookPerson::personWithRecord(record); matches(*person)) {
      found->addObject(person);
      if (onlyFirst) break;
    }
  return found;
}
Array QWAddressBook::allPeople() const {
  return findPeople([](auto&) { return true; });
}
Array QWAddressBook::findAllPeopleWithAnyEmails() const {
  return findPeople([](auto& person) { return person.emails()->count() > 0; });
}
Array QWAddressBook::findPeopleWithEmails(const Array& emails) const {
  return findPeople([&](auto& person) {
    // Kept in a variable because an empty list isn't cached: two calls could return different
    // arrays, and begin() and end() wouldn't belong together.
    auto personEmails = person.emails();
    return std::any_of(personEmails.begin(), personEmails.end(),
                       [&](auto& e) { return containsString(emails, as<NSString>(e)); });
  });
}
Array QWAddressBook::findPeopleWithFullName(const String& fullName) const {
  // Built from both parts instead of calling fullName(), which can return an organization or
  // e-mail addresses.
  auto fullNameOf = [](auto& person) { return format("%@ %@", person.firstName(), person.lastName()); };
  return findPeople([&](auto& person) { return equal(fullNameOf(person), fullName); }, true);
}
Array QWAddressBook::findPeopleWithNickName(const String& nickName) const {
  // With the null check, a null search matches nobody, not even persons without a nickname.
  return findPeople([&](auto& person) { return nickName && equal(person.nickName(), nickName); }, true);
}

bool QWAddressBook::savePersonError(const Ref<QWAddressBookPerson>& person, Ref<NSError>* error) {
  // The record must be added before save() can write it.
  addressBook_->addRecord(person->record());
  return addressBook_->save(error);
}
