// Converts the body of a response to a string, an image, parsed JSON or an XML document, depending on its MIME type.
#pragma once
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Text/NSPredicate.h"
#include "platform/Foundation/Web/NSURLResponse.h"

class QWWebDataConverter : public NSObject {
  OBJECT(QWWebDataConverter, NSObject)
  using Converter = std::function<Object(const Data&, const Ref<NSURLResponse>&, Ref<NSError>*)>;

  // `predicate` is evaluated with the MIME type. If several converters accept a type, the last one that was added is
  // used.
  static void addConverterForMIMEPredicate(Converter converter, const Ref<NSPredicate>& predicate);
  // Returns the data itself if there is no converter or the conversion fails. In the second case, `error` may be set as
  // well.
  static Object convertDataFromResponseError(const Data& data, const Ref<NSURLResponse>& response, Ref<NSError>* error);
};
