// The few words that the system itself puts on the screen.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSLocale;

String systemWord(std::string_view english);  // as it is where there is no other

// They come in the device's first language, unless the program appears in another one.
void setLanguageOfSystemWords(const String& language);
Ref<NSLocale> localeOfSystemWords();  // for days and months among them
