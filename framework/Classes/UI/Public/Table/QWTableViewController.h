// A screen with a table. What the table itself can't show of a style, its background view does.
#pragma once
#include "framework/Classes/Styles/QWStyleDelegate.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

class QWTableViewController : public QWViewController, public QWStyleDelegate {
  OBJECT(QWTableViewController, QWViewController)
  bool objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner, const QWClassPropertyDescriptor& property,
                                                      Style style) override;
};
