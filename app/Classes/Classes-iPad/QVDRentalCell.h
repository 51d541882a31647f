// The card of a rented film: its jacket, its title, and the time that is left.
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

  // Rentals are as the catalogue describes them.
  void configureCellWithRental(const Dictionary& rental);
  void showSpinnerForFilm(const String& film);  // a spinner, where this is the film that is about to open
  void modifyTime(const Dictionary& rental);    // hours are rounded up, minutes down
  using ImageBlock = std::function<void(const Ref<UIImage>& image)>;
  // Only the last one that was asked for comes; nothing where there is none.
  void downloadImageFromRentalWithCompletion(const Dictionary& rental, const ImageBlock& completion);

  void layoutSubviews() override;

 private:
  void setFonts();

  String film_;
  Ref<UIActivityIndicatorView> spinner_;
  Ref<QWImageLoader> loader_ = make<QWImageLoader>();
};
