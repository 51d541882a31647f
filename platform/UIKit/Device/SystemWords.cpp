#include "platform/UIKit/Device/SystemWords.h"

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Time/NSLocale.h"
#include "platform/Runtime/Values/NSString.h"

static constexpr std::pair<std::string_view, const char*> french[] = {
    {"Back", "Retour"},      {"Cancel", "Annuler"},
    {"Done", "Terminé"},     {"Edit", "Modifier"},
    {"Save", "Enregistrer"}, {"Search", "Rechercher"},
    {"Undo", "Annuler"},     {"Redo", "Rétablir"},
    {"Delete", "Supprimer"}, {"Don't Show Again", "Ne plus afficher"},
    {"Web Page", "Page web"}};

static String& chosenLanguage() {
  static auto& language = *new String;
  return language;
}
void setLanguageOfSystemWords(const String& language) { chosenLanguage() = language; }
Ref<NSLocale> localeOfSystemWords() {
  auto device = NSLocale::currentLocale();
  bool isOfDevice = !chosenLanguage() || device->localeIdentifier()->hasPrefix(chosenLanguage()->utf8());
  return isOfDevice ? device : make<NSLocale>(chosenLanguage());
}

String systemWord(std::string_view english) {
  auto& languages = DeviceProfile::current().languages;
  auto language = chosenLanguage() ? chosenLanguage()->utf8() : languages.empty() ? "" : languages.front();
  if (language.starts_with("fr"))
    for (auto& [word, translation] : french)
      if (word == english) return translation;
  return std::string(english);
}
