#include "platform/Foundation/Web/NSURL.h"

static Ref<NSURL> urlFromText(Class&, const String& text) { return NSURL::URLWithString(text); }
static String textFromUrl(Class&, const Ref<NSURL>& url) { return url->absoluteString(); }

[[maybe_unused]] static const bool extended = NSURL::theClass().extend({
    operation<urlFromText>("convertFromNSString:"),
    operation<textFromUrl>("convertToNSString:"),
});
