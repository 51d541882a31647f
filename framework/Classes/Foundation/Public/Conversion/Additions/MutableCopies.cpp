// A property that holds a text or a dictionary to be changed takes a copy of one that can't be.
#include "platform/Runtime/Values.h"

static Object copyOfText(Class&, const String& text) { return text->mutableCopy(); }
static Object copyOfDictionary(Class&, const Dictionary& dictionary) { return dictionary->mutableCopy(); }

[[maybe_unused]] static const bool extended =
    NSMutableString::theClass().extend({operation<copyOfText>("convertFromNSString:")}) &&
    NSMutableDictionary::theClass().extend({operation<copyOfDictionary>("convertFromNSDictionary:")});
