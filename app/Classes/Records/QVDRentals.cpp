#include "app/Classes/Records/QVDRentals.h"

#include "app/Classes/Framework/ResponseValues.h"

IMPLEMENT(QVDRentals)

void QVDRentals::initRentalWithDictionary(const Dictionary& rental) {
  setFilmSlug(textFrom(rental["film_slug"]));
  setExpirationDate(dateFrom(rental["expiration_date"]));
  setFilmThumbnailURL(urlFrom(rental["film_thumbnail"]));
  setFilmTitle(titleFrom(rental["film_title"]));
}
