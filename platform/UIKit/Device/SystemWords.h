// Translations of the few words that the system itself shows, such as "Cancel".
#pragma once
#include "platform/Runtime/Runtime.h"

class NSLocale;

String systemWord(std::string_view english);  // returns `english` itself if there is no translation

// By default, system words are in the device's first language. The application sets another one if its own texts are in
// that language.
void setLanguageOfSystemWords(const String& language);
Ref<NSLocale> localeOfSystemWords();  // for dates that the system shows
