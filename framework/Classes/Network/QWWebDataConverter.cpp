#include "framework/Classes/Network/QWWebDataConverter.h"

#include <algorithm>
#include <mutex>

#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectJSON.h"
#include "platform/Foundation/Text/NSStringEncoding.h"
#include "platform/Foundation/XML/NSXMLDocument.h"
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Device/UIScreen.h"

IMPLEMENT(QWWebDataConverter)

namespace {

Object textFrom(const Data& data, const Ref<NSURLResponse>& response, Ref<NSError>*) {
  auto characterSet = response->textEncodingName();
  return textInCharacterSet(data, characterSet ? characterSet : "utf-8");
}
Object imageFrom(const Data& data, const Ref<NSURLResponse>&, Ref<NSError>*) {
  auto image = UIImage::imageForScreenWithData(data);
  if (!image) return {};
  auto scale = UIScreen::mainScreen()->scale();
  return UIImage::imageWithCGImageScaleOrientation(image->CGImage(), scale, image->imageOrientation());
}
Object JSONFrom(const Data& data, const Ref<NSURLResponse>&, Ref<NSError>* error) {
  return objectFromJSONDataError(data, error);
}
Object XMLFrom(const Data& data, const Ref<NSURLResponse>&, Ref<NSError>* error) {
  return NSXMLDocument::documentWithData(data, error);
}

struct Registry {
  Registry() {
    add(textFrom, [](auto& type) { return type->hasPrefix("text/"); });
    add(imageFrom, [](auto& type) { return type->hasPrefix("image/"); });
    add(JSONFrom, [](auto& type) { return type->isEqualToString("application/json"); });
    add(XMLFrom,
        [](auto& type) { return type->containsString("application/xml") || type->containsString("text/xml"); });
  }
  void add(QWWebDataConverter::Converter converter, std::function<bool(const String&)> accepts) {
    add(std::move(converter),
        NSPredicate::predicateWithBlock([accepts](const Object& type) { return accepts(as<NSString>(type)); }));
  }
  void add(QWWebDataConverter::Converter converter, const Ref<NSPredicate>& predicate) {
    std::lock_guard guard(lock);
    std::erase_if(converters, [&](auto& each) { return equal(each.first, predicate); });
    converters.emplace_back(predicate, std::move(converter));
  }
  QWWebDataConverter::Converter converterFor(const String& type) {
    std::lock_guard guard(lock);
    auto found = std::find_if(converters.rbegin(), converters.rend(),
                              [&](auto& each) { return each.first->evaluateWithObject(type); });
    return found == converters.rend() ? nullptr : found->second;
  }

  std::mutex lock;
  std::vector<std::pair<Ref<NSPredicate>, QWWebDataConverter::Converter>> converters;
};
Registry& registry() {
  static auto& shared = *new Registry;
  return shared;
}

}  // namespace

void QWWebDataConverter::addConverterForMIMEPredicate(Converter converter, const Ref<NSPredicate>& predicate) {
  registry().add(std::move(converter), predicate);
}
Object QWWebDataConverter::convertDataFromResponseError(const Data& data, const Ref<NSURLResponse>& response,
                                                        Ref<NSError>* error) {
  auto answer = as<NSHTTPURLResponse>(response);
  if (!data || !response || (answer && answer->hasNoContent())) return data;
  auto converter = registry().converterFor(response->MIMEType());
  auto value = converter ? converter(data, response, error) : nullptr;
  return value ? value : data;
}
