#include "app/Classes/Records/QVDPartner.h"

#include "app/Classes/Framework/ResponseValues.h"

IMPLEMENT(QVDPartner)

void QVDPartner::init(const Dictionary& partner) {
  auto text = [&](Key key) { return textFrom(partner[key]); };
  setBackgroundColorLogo(text("bg_color"));
  setCreatedAt(dateFrom(partner["created_at"]));
  setDescriptionText(storyFrom(partner["description"]));
  setLastUpdated(dateFrom(partner["last_updated"]));
  setThumbnail(urlFrom(partner["thumbnail"]));
  setLogoCropInverse(urlFrom(partner["logo_crop_inverse"]));
  setLogoCropNormal(urlFrom(partner["logo_crop_normal"]));
  setName(titleFrom(partner["name"]));
  setRentalDescription(storyFrom(partner["rental_desc"]));
  setSiteURL(urlFrom(partner["site_url"]));
  setSlug(nameFrom(partner["slug"]));
  setTextColor(text("text_color"));
}
