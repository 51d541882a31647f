// A channel of the catalogue, or a partner who offers films like one, as a picture with a few words. A partner's
// picture is the logo, white on the partner's colour.
#pragma once
#include "app/Classes/Films/QVDPictureView.h"

class QVDChannelView : public QVDPictureView {
  OBJECT(QVDChannelView, QVDPictureView)
  ACCESSORS(Object, item, setItem)  // a QVDChannel or a QVDPartner

 private:
  Object item_;
  Ref<UIColor> ground_;  // which the sheet gives to pictures that are still to come
};
