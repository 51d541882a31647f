/*
 * Gives access to one contact card. Simple properties are read from the record at each call, while
 * the full name, the lists and the image are kept in mutable fields after the first reading.
 * Writing goes to the record and clears the cached values that may depend on it, so they are built
 * again when they are next needed. Labelled values and social profiles share one writing method,
 * and the social queries share one filter.
 */
#include "framework/Classes/AdressBook/QWAddressBookPerson.h"

IMPLEMENT(QWAddressBookPerson)

static constexpr char QWAddressBookErrorDomain[] = "QWAddressBookErrorDomain";

Ref<QWAddressBookPerson> QWAddressBookPerson::person() { return make<QWAddressBookPerson>(); }
Ref<QWAddressBookPerson> QWAddressBookPerson::personWithRecord(const Ref<ContactCard>& record) {
  auto person = make<QWAddressBookPerson>();
  // Replaces the empty card that init() has created.
  person->setRecord(record);
  return person;
}

// ---- reading

String QWAddressBookPerson::firstName() const { return record()->value(ContactFirstName); }
String QWAddressBookPerson::lastName() const { return record()->value(ContactLastName); }
String QWAddressBookPerson::nickName() const { return record()->value(ContactNickName); }

String QWAddressBookPerson::fullName() const {
  if (fullName_) return fullName_;
  auto first = firstName(), last = lastName();
  if (first && last) return fullName_ = format("%@ %@", first, last);
  // With only one of the two names, that name stands alone, without the space that the format
  // above would add.
  if (first || last) return fullName_ = first ? first : last;
  auto organization = record()->value(ContactOrganization);
  // Because this fallback uses the e-mail addresses, adding an address can change the full name.
  return fullName_ = organization ? organization : emails()->componentsJoinedByString(", ");
}

// Returns the cached list, or creates it from `values`. An empty list isn't cached, because a first value may be added
// later.
template <class F>
static Array cachedList(Array& cache, const std::vector<ContactValue>& values, F convert) {
  if (cache) return cache;
  std::vector<Object> all;
  for (auto& value : values) all.push_back(convert(value));
  auto list = make<NSArray>(std::move(all));
  if (list->count()) cache = list;
  return list;
}
Array QWAddressBookPerson::emails() const {
  return cachedList(emails_, record()->values(ContactEmail), [](auto& v) { return v.value; });
}
Array QWAddressBookPerson::phoneNumbers() const {
  // Each entry has the label at index 0 and the number at index 1. The label is localized, so it's
  // meant for display and not for comparing with the labels in the record.
  return cachedList(phoneNumbers_, record()->values(ContactPhone),
                    [](auto& v) { return arrayOf(localizedContactLabel(v.label), v.value); });
}
Ref<UIImage> QWAddressBookPerson::image() const {
  // A missing image isn't remembered, so the record is asked again at the next call and an image
  // that was added meanwhile is found.
  if (!image_)
    if (auto data = record()->image()) image_ = UIImage::imageWithData(data);
  return image_;
}

// ---- writing

static Ref<NSError> errorUnless(bool isSuccessful) {
  // Null means success. The error has the same domain and code for each failure, so a caller
  // learns that the record refused the value, but not why.
  return isSuccessful ? nullptr : make<NSError>(QWAddressBookErrorDomain, 0);
}
Ref<NSError> QWAddressBookPerson::setValueForProperty(const Object& value, ContactProperty property) {
  // `property` may be a name or the organization, and the full name is derived from these.
  fullName_ = nullptr;
  return errorUnless(record()->setValue(value, property));
}
Ref<NSError> QWAddressBookPerson::setMultiValueOfTypeWithLabelForProperty(const Object& value, ContactValueType type,
                                                                          const String& label,
                                                                          ContactProperty property) {
  fullName_ = nullptr;
  // Both lists are dropped whatever `property` is. This costs no more than building them again at
  // the next reading.
  emails_ = phoneNumbers_ = nullptr;
  return errorUnless(record()->addValue({label, value}, type, property));
}
void QWAddressBookPerson::setPhoneForLabel(const String& phone, const String& label) {
  setMultiValueOfTypeWithLabelForProperty(phone, ContactText, label, ContactPhone);
}
void QWAddressBookPerson::setAddressForLabel(const Dictionary& address, const String& label) {
  setMultiValueOfTypeWithLabelForProperty(address, ContactDictionary, label, ContactAddress);
}
void QWAddressBookPerson::setWebsiteForLabel(const String& website, const String& label) {
  setMultiValueOfTypeWithLabelForProperty(website, ContactText, label, ContactURL);
}
void QWAddressBookPerson::setImage(const Ref<UIImage>& image) {
  // Null leaves the present image as it is; it doesn't remove it.
  if (!image) return;
  record()->setImage(UIImagePNGRepresentation(image));
  // The next call of image() decodes the new data from the record instead of returning the old
  // picture.
  image_ = nullptr;
}

// ---- social services

Array QWAddressBookPerson::valuesOfSocialProfiles(const String& service, const char* key) const {
  auto all = make<NSMutableArray>();
  for (auto& profile : record()->values(ContactSocialProfile)) {
    auto entries = as<NSDictionary>(profile.value);
    auto serviceName = as<NSString>(entries[ContactSocialServiceKey]);
    // A comparison result of 0 means equal, and case is ignored: a search for "chat" also finds a
    // profile that was saved as "Chat".
    if (serviceName->compare(service, NSCaseInsensitiveSearch) == 0) all->addObject(entries[key]);
  }
  return all;
}
Array QWAddressBookPerson::identifiersForSocialServiceNamed(const String& service) const {
  return valuesOfSocialProfiles(service, ContactSocialUserIdentifierKey);
}
Array QWAddressBookPerson::usernamesForSocialServiceNamed(const String& service) const {
  return valuesOfSocialProfiles(service, ContactSocialUsernameKey);
}
void QWAddressBookPerson::addUsernameIdentifierForSocialServiceNamed(const String& username, const String& identifier,
                                                                     const String& service) {
  // A dictionary can't hold null, so a missing username or identifier is replaced by a string.
  auto profile = dictionaryOf({{ContactSocialServiceKey, service},
                               {ContactSocialUsernameKey, username ? username : ""},
                               {ContactSocialUserIdentifierKey, identifier ? identifier : ""}});
  // The service is also used as the label, but the queries above look only at the entry inside the
  // profile.
  setMultiValueOfTypeWithLabelForProperty(profile, ContactDictionary, service, ContactSocialProfile);
}
