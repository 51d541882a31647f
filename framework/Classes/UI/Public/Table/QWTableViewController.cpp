#include "framework/Classes/UI/Public/Table/QWTableViewController.h"

#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/UIKit/Lists/UITableView.h"

IMPLEMENT(QWTableViewController)

// A separator's colour is the table's own.
bool QWTableViewController::objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner,
                                                                           const QWClassPropertyDescriptor& property,
                                                                           Style style) {
  return is<UITableView>(owner) && property.name()->isEqualToString("backgroundView") &&
         needSubViewForView(style, as<UIView>(owner));
}
