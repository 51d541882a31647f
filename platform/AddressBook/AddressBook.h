// The people that this application knows: cards in a file of its own.
#pragma once
#include <unordered_map>

#include "platform/AddressBook/ContactCard.h"

class AddressBook : public NSObject {
  OBJECT(AddressBook, NSObject)
  void init() override;
  static String path();

  const std::vector<Ref<ContactCard>>& allPeople() const { return cards_; }
  void addRecord(const Ref<ContactCard>& card);  // once
  // Fails where somebody else has changed the file meanwhile; then it has to be read anew.
  bool save(Ref<NSError>* error = nullptr);

  // Called on the main thread after somebody else has changed the file, which has been read anew.
  void setExternalChangeCallback(std::function<void()> callback);

 private:
  void readFile();
  void rereadIfChanged();

  std::vector<Ref<ContactCard>> cards_;
  std::string fileText_;  // what the file held when it was last read or written
  std::unordered_map<std::string, Ref<ContactCard>> cardsByText_;  // by their text in it
  std::function<void()> onExternalChange_;
  std::shared_ptr<struct FileWatch> watch_;
};
