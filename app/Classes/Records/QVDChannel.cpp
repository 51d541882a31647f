#include "app/Classes/Records/QVDChannel.h"

#include "app/Classes/Framework/ResponseValues.h"

IMPLEMENT(QVDChannel)

void QVDChannel::init(const Dictionary& channel) {
  super::init();
  setSlug(nameFrom(channel["slug"]));
  setTitle(titleFrom(channel["title"]));
  setDescriptionText(storyFrom(channel["description"]));
  setThumbnail(urlFrom(channel["thumbnail"]));
  setLanguage(textFrom(channel["language"]));
}

bool QVDChannel::isEqual(const Object& other) const {
  auto channel = as<QVDChannel>(other);
  return channel && name() && equal(channel->name(), name()) && channel->isPartner() == isPartner();
}
size_t QVDChannel::hash() const { return name() ? name()->hash() : 0; }
