#include "app/Classes/Films/QVDChannelView.h"

#include "app/Classes/Records/QVDChannel.h"
#include "app/Classes/Records/QVDPartner.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"

IMPLEMENT(QVDChannelView)

static Ref<UIColor> backgroundColourOf(const Ref<QVDPartner>& partner) {
  auto colour = partner ? partner->backgroundColorLogo() : nullptr;
  return colour ? as<UIColor>(transformToClass(colour, &UIColor::theClass())) : nullptr;
}

Object QVDChannelView::item() const { return item_; }
void QVDChannelView::setItem(Object item) {
  write<Retain>(item_, item, "item");
  auto partner = as<QVDPartner>(item);
  auto channel = as<QVDChannel>(item);
  showText("title", partner ? partner->name() : channel ? channel->title() : nullptr);
  showText("about", partner ? partner->descriptionText() : channel ? channel->descriptionText() : nullptr);
  if (auto still = named<QWImageView>("still")) {
    still->setImageViewContentMode(partner ? UIViewContentModeScaleAspectFit : UIViewContentModeScaleAspectFill);
    if (!defaultBackground_) defaultBackground_ = still->backgroundColor();
    auto colour = backgroundColourOf(partner);
    still->setBackgroundColor(colour ? colour : defaultBackground_);
  }
  showPicture(partner ? partner->logoCropInverse() : channel ? channel->thumbnail() : nullptr);
}
