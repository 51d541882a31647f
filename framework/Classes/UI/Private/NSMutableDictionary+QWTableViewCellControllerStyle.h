// What a style says about a row, besides what it says about views.
//
//   "QWTableViewCellController[name='film']" : { "cellStyle" : "QWTableViewCellStyleSubtitle2",
//                                                "tableViewCell" : { "accessoryImage" : "arrow" } }
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

QWTableViewCellStyle cellStyle(const MutableDictionary& style);
Ref<UIImage> accessoryImage(const MutableDictionary& style);  // of the cell
