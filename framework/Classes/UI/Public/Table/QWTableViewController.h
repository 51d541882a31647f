// A screen with a table. What the table itself can't show of a style, its background view does.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"

class QWTableViewController : public QWCollectionViewController, public QWStyleDelegate {
  OBJECT(QWTableViewController, QWCollectionViewController)
  bool objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner, const QWClassPropertyDescriptor& property,
                                                      Style style) override;
};
