// Turns the body of an answer into a value, by its MIME type: texts, images, JSON, XML documents.
#pragma once
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Text/NSPredicate.h"
#include "platform/Foundation/Web/NSURLResponse.h"

class QWWebDataConverter : public NSObject {
  OBJECT(QWWebDataConverter, NSObject)
  using Converter = std::function<Object(const Data&, const Ref<NSURLResponse>&, Ref<NSError>*)>;

  // The predicate is asked of the type. Where several accept it, the one that was added last counts.
  static void addConverterForMIMEPredicate(Converter converter, const Ref<NSPredicate>& predicate);
  // The data itself where nobody makes anything of it; there may be an error all the same.
  static Object convertDataFromResponseError(const Data& data, const Ref<NSURLResponse>& response, Ref<NSError>* error);
};
