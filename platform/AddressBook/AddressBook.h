// The contacts of this application, stored as cards in a file of its own.
#pragma once
#include <unordered_map>

#include "platform/AddressBook/ContactCard.h"

class AddressBook : public NSObject {
  OBJECT(AddressBook, NSObject)
  void init() override;
  static String path();

  const std::vector<Ref<ContactCard>>& allPeople() const { return cards_; }
  void addRecord(const Ref<ContactCard>& card);  // does nothing if the card has already been added
  // Returns false and an error if the file can't be written, or if another program has changed it since it was last
  // read.
  bool save(Ref<NSError>* error = nullptr);

  // The callback runs on the main thread after another program has changed the file. The contacts have been read again
  // by then.
  void setExternalChangeCallback(std::function<void()> callback);

 private:
  void readFile();
  void rereadIfChanged();

  std::vector<Ref<ContactCard>> cards_;
  std::string fileText_;  // the contents of the file when it was last read or written
  std::unordered_map<std::string, Ref<ContactCard>> cardsByText_;  // by their text in the file
  std::function<void()> onExternalChange_;
  std::shared_ptr<struct FileWatch> watch_;
};
