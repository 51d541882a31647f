// Functions that read the values in a table row's style that aren't properties of a view.
//
//   "QWTableViewCellController[name='film']" : {
//     "cellStyle" : "QWTableViewCellStyleSubtitle2",
//     "tableViewCell" : { "accessoryImage" : "arrow" }
//   }
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

QWTableViewCellStyle cellStyle(const MutableDictionary& style);
Ref<UIImage> accessoryImage(const MutableDictionary& style);  // `style` is the entry "tableViewCell"
