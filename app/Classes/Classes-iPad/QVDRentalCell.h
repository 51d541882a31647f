// The card of a rented film, with its jacket, its title and the remaining time.
#pragma once
#include "framework/Classes/Network/QWImageLoader.h"
#include "platform/UIKit/Lists/UICollectionViewCell.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

class QVDRentalCell : public UICollectionViewCell {
  OBJECT(QVDRentalCell, UICollectionViewCell)
  PROPERTY(Weak<UILabel>, rentalTitleLabel, setRentalTitleLabel)
  PROPERTY(Weak<UIImageView>, backImageView, setBackImageView)
  PROPERTY(Weak<UIView>, expireView, setExpireView)
  PROPERTY(Weak<UILabel>, expireTitleLabel, setExpireTitleLabel)
  PROPERTY(Weak<UILabel>, expireHoursLabel, setExpireHoursLabel)
  PROPERTY(Weak<UILabel>, expireSubtitleLabel, setExpireSubtitleLabel)

  // Each `rental` is a dictionary from the catalogue's response.
  void configureCellWithRental(const Dictionary& rental);
  void showSpinnerForFilm(const String& film);  // shows a spinner if `film` is the film of this card
  void modifyTime(const Dictionary& rental);    // hours are rounded up, minutes down
  using ImageBlock = std::function<void(const Ref<UIImage>& image)>;
  // A new call cancels the previous one, whose completion isn't called. The image is null if there is none.
  void downloadImageFromRentalWithCompletion(const Dictionary& rental, const ImageBlock& completion);

  void layoutSubviews() override;

 private:
  void setFonts();

  String film_;
  Ref<UIActivityIndicatorView> spinner_;
  Ref<QWImageLoader> loader_ = make<QWImageLoader>();
};
