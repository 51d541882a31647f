// One person in an address book, as a card in the vCard format (versions 2.1 to 4). Fields that this class doesn't know
// are preserved.
#pragma once
#include "platform/Foundation/Files/NSData.h"

enum ContactProperty {
  ContactFirstName,
  ContactLastName,
  ContactNickName,
  ContactOrganization,
  // A card can have several values of each of the following properties, with labels.
  ContactEmail,
  ContactPhone,
  ContactAddress,
  ContactURL,
  ContactSocialProfile
};
enum ContactValueType { ContactText = 257, ContactDictionary = 5 };

// The keys of addresses and social profiles, which are dictionaries.
inline constexpr char ContactStreetKey[] = "street";
inline constexpr char ContactCityKey[] = "city";
inline constexpr char ContactStateKey[] = "state";
inline constexpr char ContactPostalCodeKey[] = "postalCode";
inline constexpr char ContactCountryKey[] = "country";
inline constexpr char ContactSocialServiceKey[] = "service";
inline constexpr char ContactSocialUsernameKey[] = "username";
inline constexpr char ContactSocialUserIdentifierKey[] = "identifier";

struct ContactValue {
  String label;  // such as HOME, WORK, or the name of a social service
  Object value;  // a string or a dictionary
};
String localizedContactLabel(const String& label);

class ContactCard : public NSObject {
  OBJECT(ContactCard, NSObject)
  void init() override;
  // Reads the cards of a file. `isIntact` is false if the file is damaged, for example if its last card has no end.
  static std::vector<Ref<ContactCard>> read(std::string_view text, bool& isIntact);
  void write(std::string& text) const;

  String value(ContactProperty property) const;
  std::vector<ContactValue> values(ContactProperty property) const;
  // Returns false if the property can't have this value.
  bool setValue(const Object& value, ContactProperty property);
  bool addValue(const ContactValue& value, ContactValueType type, ContactProperty property);

  Data image() const;
  void setImage(const Data& png);

 private:
  struct Line;
  static std::vector<std::string> unfoldedLines(std::string_view text);
  void convertToVersion3();
  std::string labelOf(const Line& line) const;
  // All lines between BEGIN and END. A line that was folded is joined again.
  std::vector<std::string> lines_;
};
