// Searches films while the viewer types, and shows the results.
#pragma once
#include "app/Classes/Classes-iPad/QVDThumbnailsViewController.h"

class QVDSearchViewController : public QVDThumbnailsViewController {
  OBJECT(QVDSearchViewController, QVDThumbnailsViewController)

 protected:
  Ref<UIView> newHeader() override;

 private:
  void search(const String& words);
};
