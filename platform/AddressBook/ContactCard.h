// One person of an address book, as a card (vCard 2.1 to 4). What a card holds and nobody here knows stays in it.
#pragma once
#include "platform/Foundation/Files/NSData.h"

enum ContactProperty {
  ContactFirstName,
  ContactLastName,
  ContactNickName,
  ContactOrganization,
  // Several of each, with labels.
  ContactEmail,
  ContactPhone,
  ContactAddress,
  ContactURL,
  ContactSocialProfile
};
enum ContactValueType { ContactText = 257, ContactDictionary = 5 };

// What addresses and social profiles are made of.
inline constexpr char ContactStreetKey[] = "street";
inline constexpr char ContactCityKey[] = "city";
inline constexpr char ContactStateKey[] = "state";
inline constexpr char ContactPostalCodeKey[] = "postalCode";
inline constexpr char ContactCountryKey[] = "country";
inline constexpr char ContactSocialServiceKey[] = "service";
inline constexpr char ContactSocialUsernameKey[] = "username";
inline constexpr char ContactSocialUserIdentifierKey[] = "identifier";

struct ContactValue {
  String label;  // HOME, WORK, the name of a social service
  Object value;  // a text or a dictionary
};
String localizedContactLabel(const String& label);

class ContactCard : public NSObject {
  OBJECT(ContactCard, NSObject)
  void init() override;
  // The cards of a file. Their number of lines can't tell whether the last one is whole, so that is told.
  static std::vector<Ref<ContactCard>> read(std::string_view text, bool& isWhole);
  void write(std::string& text) const;

  String value(ContactProperty property) const;
  std::vector<ContactValue> values(ContactProperty property) const;
  // False for a value that the property can't take.
  bool setValue(const Object& value, ContactProperty property);
  bool addValue(const ContactValue& value, ContactValueType type, ContactProperty property);

  Data image() const;
  void setImage(const Data& png);

 private:
  struct Line;
  static std::vector<std::string> unfoldedLines(std::string_view text);
  void convertToVersion3();
  std::string labelOf(const Line& line) const;
  std::vector<std::string> lines_;  // unfolded, from the version on
};
