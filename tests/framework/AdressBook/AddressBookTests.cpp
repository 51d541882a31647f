#include <gtest/gtest.h>

#include "framework/Classes/AdressBook/QWAddressBook.h"
#include "framework/Classes/AdressBook/QWAddressBookPersonImageLoader.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Graphics/UIGraphics.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

constexpr char cards[] =
    "BEGIN:VCARD\r\nVERSION:3.0\r\nN:Moreau;Alba;;;\r\nFN:Alba Moreau\r\nNICKNAME:Al\r\nORG:Films du Quai\r\n"
    "EMAIL;TYPE=HOME:alba@example.org\r\nitem1.EMAIL;TYPE=WORK:a.moreau@example.org\r\nTEL;TYPE=CELL:+33 1 23\r\n"
    "NOTE:a long line that is fol\r\n ded\\, with a comma\\nand a break\r\n"
    "X-SOCIALPROFILE;TYPE=Twitter;X-USER=alba:http://example.org/alba\r\nEND:VCARD\r\n"
    "BEGIN:VCARD\r\nVERSION:4.0\r\nFN:\r\nEMAIL:b@example.org\r\nEMAIL:c@example.org\r\nEND:VCARD\r\n"
    "BEGIN:VCARD\r\nVERSION:4.0\r\nN:Moreau;Alba;;;\r\nEND:VCARD\r\n";

class Contacts : public testing::Test {
 protected:
  Contacts() { writeFile(cards); }
  void writeFile(const std::string& text) { make<NSData>(text)->writeToFileAtomically(AddressBook::path()); }
  std::string fileContents() { return NSData::dataWithContentsOfFile(AddressBook::path())->string(); }
  static Ref<QWAddressBookPerson> person(const Array& list, size_t i = 0) { return as<QWAddressBookPerson>(list[i]); }
  Home home;
};

TEST_F(Contacts, AreFound) {
  auto book = make<QWAddressBook>();
  EXPECT_EQ(book->allPeople()->count(), 3u);
  EXPECT_EQ(book->findAllPeopleWithAnyEmails()->count(), 2u);
  EXPECT_EQ(book->findPeopleWithEmails(arrayOf("c@example.org", "b@example.org", "x"))->count(), 1u);
  EXPECT_EQ(book->findPeopleWithFullName("Alba Moreau")->count(), 1u);
  EXPECT_EQ(book->findPeopleWithFullName("Alba")->count(), 0u);
  auto alba = person(book->findPeopleWithNickName("Al"));
  EXPECT_TRUE(alba->emails()->isEqual(arrayOf("alba@example.org", "a.moreau@example.org")));
  EXPECT_TRUE(alba->phoneNumbers()->isEqual(arrayOf(arrayOf("mobile", "+33 1 23"))));
  EXPECT_TRUE(alba->usernamesForSocialServiceNamed("twitter")->isEqual(arrayOf("alba")));
  EXPECT_TRUE(person(book->allPeople(), 1)->fullName()->isEqualToString("b@example.org, c@example.org"));
}

TEST_F(Contacts, AreSavedCompletely) {
  auto book = make<QWAddressBook>();
  auto bo = QWAddressBookPerson::person();
  bo->setLastName("Li; \"Bo\"\nTwo");
  EXPECT_TRUE(bo->fullName()->isEqualToString("Li; \"Bo\"\nTwo"));
  bo->setPhoneForLabel("12", "WORK");
  bo->setAddressForLabel(dictionaryOf({{ContactCityKey, "Lyon"}, {ContactStreetKey, "1, quai Nord"}}), "HOME");
  bo->setWebsiteForLabel("https://example.org/a;b", "HOME");
  bo->addUsernameIdentifierForSocialServiceNamed("bo", nullptr, "twitter");
  EXPECT_TRUE(bo->setValueForProperty(box(1), ContactFirstName));
  EXPECT_TRUE(bo->setMultiValueOfTypeWithLabelForProperty("Lyon", ContactText, "HOME", ContactAddress));
  Ref<NSError> error;
  EXPECT_TRUE(book->savePersonError(bo, &error));
  EXPECT_EQ(fileContents().substr(0, sizeof cards - 1).find("ded\\, with a comma\\nand a break"),
            std::string(cards).find("ded\\") - 3);

  auto stored = person(make<QWAddressBook>()->allPeople(), 3);
  EXPECT_TRUE(equal(stored->lastName(), bo->lastName()));
  auto values = [&](ContactProperty property) { return stored->record()->values(property).at(0).value; };
  EXPECT_TRUE(
      values(ContactAddress)->isEqual(dictionaryOf({{ContactStreetKey, "1, quai Nord"}, {ContactCityKey, "Lyon"}})));
  EXPECT_TRUE(values(ContactURL)->isEqual("https://example.org/a;b"));
  EXPECT_TRUE(stored->usernamesForSocialServiceNamed("Twitter")->isEqual(arrayOf("bo")));
}

TEST_F(Contacts, AreReadAgainAfterExternalChanges) {
  auto book = make<QWAddressBook>();
  int changes = 0;
  auto observer = NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
      QWAddressBookHasBeenModifiedExternallyNotification, book, [&](auto&) { ++changes; });
  auto bo = person(book->allPeople(), 1);
  bo->setPhoneForLabel("12", "HOME");
  writeFile(
      "BEGIN:VCARD\nEND:VCARD\nBEGIN:VCARD\r\nVERSION:4.0\r\nFN:\r\nEMAIL:b@example.org\r\nEMAIL:c@example.org\r\n"
      "END:VCARD\r\n");
  Ref<NSError> error;
  EXPECT_FALSE(book->savePersonError(QWAddressBookPerson::person(), &error));
  EXPECT_TRUE(error);
  while (!changes) NSRunLoop::mainRunLoop()->runFor(0.001);
  EXPECT_TRUE(book->savePersonError(bo));
  EXPECT_EQ(book->allPeople()->count(), 2u) << "the existing card was updated, not added again";
  EXPECT_NE(fileContents().find("TEL;TYPE=\"HOME\":12"), std::string::npos);
}

TEST_F(Contacts, CanComeFromManyPrograms) {
  struct {
    const char *lines, *name, *label, *phone;
  } cases[] = {
      {"VERSION:2.1\r\nN;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:M=C3=BCl=\r\nler;J\r\nTEL;PREF;WORK:1", "J Müller",
       "WORK", "1"},
      {"VERSION:2.1\r\nN;ENCODING=QUOTED-PRINTABLE:M=FCl=\r\nler;J\r\nKEY;ENCODING=b:AA=\r\nTEL:1", "J Müller", "",
       "1"},
      {"VERSION:3.0\r\nN:B;A;C,D\r\nitem1.TEL;type=pref:1\r\nitem1.X-ABLabel:Boat", "A B", "Boat", "1"},
      {"VERSION:3.0\r\nN:B\\;\\, C;A\r\nTEL;TYPE=VOICE,home:1", "A B;, C", "home", "1"},
      {"VERSION:4.0\r\nFN:A B\r\nTEL;VALUE=uri;TYPE=\"voice,work\":tel:+33-1", "A B", "work", "+33-1"},
      {"N\":B;A\r\nTEL:1", "A B", "", "1"},
  };
  for (auto& c : cases) {
    writeFile(std::string("\uFEFFBEGIN:VCARD\r\n") + c.lines + "\r\nEND:VCARD \r\n");
    auto person = this->person(make<QWAddressBook>()->allPeople());
    EXPECT_EQ(person->fullName()->utf8(), c.name);
    auto phone = person->record()->values(ContactPhone).at(0);
    EXPECT_EQ(phone.label ? phone.label->utf8() : "", c.label) << c.lines;
    EXPECT_TRUE(phone.value->isEqual(c.phone)) << c.lines;
    person->setFirstName("New");
    std::string text;
    person->record()->write(text);
    EXPECT_EQ(text.find("C,D") != text.npos, std::string(c.lines).find("C,D") != std::string::npos);
  }
}

TEST_F(Contacts, HavePicturesFromManyPrograms) {
  for (auto photo : {"VERSION:2.1\r\nPHOTO;JPEG;BASE64:", "VERSION:3.0\r\nPHOTO;BASE64:",
                     "VERSION:3.0\r\nPHOTO;ENCODING=b;TYPE=JPEG:", "VERSION:4.0\r\nPHOTO:data:image/jpeg;base64,"}) {
    writeFile(std::string("BEGIN:VCARD\r\n") + photo + "Rmls\r\n bQ==\r\nN:B;A\r\nEND:VCARD\r\n");
    auto picture = person(make<QWAddressBook>()->allPeople())->record()->image();
    EXPECT_EQ(picture ? picture->string() : "", "Film") << photo;
  }
}

TEST_F(Contacts, LeaveACopyOfADamagedFile) {
  Log log;
  writeFile(std::string(cards) + "BEGIN:VCARD\nN:Half");
  auto book = make<QWAddressBook>();
  EXPECT_TRUE(log.has("is damaged"));
  EXPECT_EQ(book->allPeople()->count(), 3u);
  EXPECT_TRUE(book->savePersonError(QWAddressBookPerson::person()));
  auto damagedFile = NSData::dataWithContentsOfFile(AddressBook::path()->stringByAppendingString(".damaged"));
  EXPECT_TRUE(damagedFile && damagedFile->string().ends_with("N:Half"));
}

TEST_F(Contacts, HavePictures) {
  auto person = QWAddressBookPerson::person();
  UIGraphicsBeginImageContextWithOptions(CGSizeMake(40, 20), true, 1);
  person->setImage(UIGraphicsGetImageFromCurrentImageContext());
  UIGraphicsEndImageContext();
  int images = 0;
  auto load = [&](bool cancels) {
    auto loader = make<QWAddressBookPersonImageLoader>(person);
    if (cancels) loader->cancel();
    loader->loadImageWithSizeCompletion(CGSizeMake(10, 10), [&](auto& image) {
      EXPECT_EQ(image->size(), CGSizeMake(10, 10));
      ++images;
    });
  };
  load(true);
  load(false);
  while (!images) NSRunLoop::mainRunLoop()->runFor(0.001);
  EXPECT_EQ(images, 1);
}

}  // namespace
