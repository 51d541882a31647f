// A picture. Where it is archived, it is copied onto this device, to be there without a network.
#pragma once
#include "app/Classes/Records/QVDUrlResource.h"

class QWImageLoader;

class QVDImageResource : public QVDUrlResource {
  OBJECT(QVDImageResource, QVDUrlResource)
  void encodeWithCoder(NSCoder& coder) override;
  void stopCopying();  // until the next archive

 private:
  void startCopying();
  Ref<QWImageLoader> copyLoader_;
};
