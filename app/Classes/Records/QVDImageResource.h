// An image. When it is archived, it is copied to this device, so that it can be shown without a network.
#pragma once
#include "app/Classes/Records/QVDUrlResource.h"

class QWImageLoader;

class QVDImageResource : public QVDUrlResource {
  OBJECT(QVDImageResource, QVDUrlResource)
  void encodeWithCoder(NSCoder& coder) override;
  void stopCopying();  // until it is archived again

 private:
  void startSavingLocalCopy();
  Ref<QWImageLoader> copyLoader_;
};
