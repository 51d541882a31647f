#include "app/Classes/QVDChannel.h"

#include "app/Classes/Answers.h"

IMPLEMENT(QVDChannel)

void QVDChannel::init(const Dictionary& channel) {
  init();
  setSlug(as<NSString>(channel["slug"]));
  setTitle(as<NSString>(channel["title"]));
  setDescriptionText(as<NSString>(channel["description"]));
  setThumbnail(urlFrom(channel["thumbnail"]));
  setLanguage(as<NSString>(channel["language"]));
}
