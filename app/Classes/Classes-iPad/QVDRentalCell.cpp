#include "app/Classes/Classes-iPad/QVDRentalCell.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Framework/QVDCache.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Views/InterfaceFile.h"

IMPLEMENT(QVDRentalCell)

[[maybe_unused]] static const bool file = registerInterfaceFile("QVDRentalCell", [](const Object&) {
  auto cell = make<QVDRentalCell>();
  auto card = inflatePartFromStyleWithId("RentalCard");
  card->setFrame(cell->contentView()->bounds());
  card->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  cell->contentView()->addSubview(card);
  for (auto name : {"rentalTitleLabel", "backImageView", "expireView", "expireTitleLabel", "expireHoursLabel",
                    "expireSubtitleLabel"})
    setRequiredViewWithName(cell, name, card, name);
  return arrayOf(cell);
});

void QVDRentalCell::configureCellWithRental(const Dictionary& rental) {
  film_ = nameFrom(valueAt(rental, {"film_slug"}));
  rentalTitleLabel()->setText(titleFrom(valueAt(rental, {"film_title"})));
  modifyTime(rental);
  backImageView()->setImage(nullptr);
  downloadImageFromRentalWithCompletion(rental, [this](auto& image) { backImageView()->setImage(image); });
}

void QVDRentalCell::showSpinnerForFilm(const String& film) {
  bool isThis = film && equal(film, film_);
  backImageView()->setAlpha(isThis ? 0.4 : 1);
  if (!spinner_ && isThis) {
    spinner_ = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleWhiteLarge);
    auto jacket = backImageView()->superview();
    spinner_->setCenter({jacket->bounds().size.width / 2, jacket->bounds().size.height / 2});
    jacket->addSubview(spinner_);
  }
  if (spinner_) isThis ? spinner_->startAnimating() : spinner_->stopAnimating();
}

// ---- remaining time

static String word(const char* unit) {
  auto bundle = QWLocalizationManager::sharedManager()->localizedBundle();
  return bundle->localizedStringForKeyValueTable(unit, "", "QVD");
}
void QVDRentalCell::modifyTime(const Dictionary& rental) {
  auto end = dateFrom(valueAt(rental, {"expiration_date"}));
  auto hours = end ? std::max(0.0, end->timeIntervalSinceNow() / 3600) : 0;
  bool areMinutes = hours < 1;
  int number = int(areMinutes ? std::floor(hours * 60) : std::ceil(hours));
  expireTitleLabel()->setText(QWLocalizedStringWithString("kRentalExpires"));
  expireHoursLabel()->setText(format("%i", number));
  expireSubtitleLabel()->setText(areMinutes ? word(number == 1 ? "minute" : "minutes")
                                            : word(number == 1 ? "hour" : "hours"));
  setFonts();
}
void QVDRentalCell::setFonts() {
  auto device = UIDevice::currentDevice();
  if (device->userInterfaceIdiom() == UIUserInterfaceIdiomPad) return;
  bool isSideways = device->orientation() >= UIDeviceOrientationLandscapeLeft;
  auto font = [isSideways](CGFloat size) { return UIFont::boldSystemFontOfSize(isSideways ? size - 2 : size); };
  expireTitleLabel()->setFont(font(12));
  expireHoursLabel()->setFont(font(16));
  expireSubtitleLabel()->setFont(font(12));
}

// ---- the jacket

void QVDRentalCell::downloadImageFromRentalWithCompletion(const Dictionary& rental, const ImageBlock& completion) {
  loader_->cancel();
  auto film = textFrom(valueAt(rental, {"film_slug"}));
  auto address = urlFrom(valueAt(rental, {"film_jacket"}));
  if (auto known = film ? QVDCache::sharedCache()->imageForKey(film) : nullptr) return completion(known);
  if (!film || !address) return completion(nullptr);
  loader_->setCompletionBlock([film, completion](auto&, auto& image, bool) {
    QVDCache::sharedCache()->setImageForKey(image, film);
    completion(image);
  });
  loader_->setErrorBlock([completion](auto&, auto&) { completion(nullptr); });
  loader_->loadImageWithContentOfURL(address);
}

void QVDRentalCell::layoutSubviews() {
  if (!backImageView())
    return super::layoutSubviews();  // the cell was created without its interface file, for example by the inspector
  constexpr CGFloat shapeOfJackets = 440.0 / 600;
  expireView()->layer()->setCornerRadius(10);
  layoutBox(backImageView()->superview()).setFixedHeight(bounds().size.width / shapeOfJackets);
  super::layoutSubviews();
}
