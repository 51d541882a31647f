#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringValidationsAdditions.h"
#include "platform/Foundation/Text/NSPredicate.h"

bool isValidFormat(const String& text, const String& regularExpression) {
  return NSPredicate::predicateWithFormat("SELF MATCHES %@", regularExpression)->evaluateWithObject(text);
}
bool isValidEmail(const String& text) {
  return isValidFormat(text, "[A-Z0-9a-z._%+-]+@[A-Za-z0-9.-]+\\.[A-Za-z]{2,6}");
}
