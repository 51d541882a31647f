// A person in the address book. The full name, the image and the lists are cached.
#pragma once
#include "platform/AddressBook/ContactCard.h"
#include "platform/Graphics/UIImage.h"

class QWAddressBookPerson : public NSObject {
  OBJECT(QWAddressBookPerson, NSObject)
  void init() override { record_ = make<ContactCard>(); }
  static Ref<QWAddressBookPerson> person();  // creates a person who isn't in an address book yet
  static Ref<QWAddressBookPerson> personWithRecord(const Ref<ContactCard>& record);

  PROPERTY(Ref<ContactCard>, record, setRecord)
  READONLY(String, fullName)     // the name; without one, the organization; without both, the e-mail addresses
  READONLY(Array, emails)        // strings
  READONLY(Array, phoneNumbers)  // arrays with a localized label and a number
  READONLY(Ref<UIImage>, image)
  READONLY(String, firstName)
  READONLY(String, lastName)
  READONLY(String, nickName)

  // Returns an error if the property doesn't support the value, otherwise null.
  Ref<NSError> setValueForProperty(const Object& value, ContactProperty property);
  Ref<NSError> setMultiValueOfTypeWithLabelForProperty(const Object& value, ContactValueType type, const String& label,
                                                       ContactProperty property);
  void setFirstName(const String& name) { setValueForProperty(name, ContactFirstName); }
  void setLastName(const String& name) { setValueForProperty(name, ContactLastName); }
  void setOrganizationName(const String& name) { setValueForProperty(name, ContactOrganization); }
  void setPhoneForLabel(const String& phone, const String& label);
  void setAddressForLabel(const Dictionary& address, const String& label);
  void setWebsiteForLabel(const String& website, const String& label);
  void setImage(const Ref<UIImage>& image);

  Array identifiersForSocialServiceNamed(const String& service) const;
  Array usernamesForSocialServiceNamed(const String& service) const;
  void addUsernameIdentifierForSocialServiceNamed(const String& username, const String& identifier,
                                                  const String& service);

 private:
  Array valuesOfSocialProfiles(const String& service, const char* key) const;

  mutable String fullName_;
  mutable Array emails_, phoneNumbers_;
  mutable Ref<UIImage> image_;
};
