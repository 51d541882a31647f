// Shows a channel or a partner of the catalogue: its picture, title and description. The picture of a partner is a
// white logo on the partner's own background colour.
#pragma once
#include "app/Classes/Films/QVDPictureView.h"

class QVDChannelView : public QVDPictureView {
  OBJECT(QVDChannelView, QVDPictureView)
  ACCESSORS(Object, item, setItem)  // a QVDChannel or a QVDPartner

 private:
  Object item_;
  Ref<UIColor> defaultBackground_;  // from the style sheet, for records without a background colour of their own
};
