/*
 * Implements the cell class, whose behavior comes from ListCell.
 */
#include "platform/UIKit/Lists/UICollectionViewCell.h"

IMPLEMENT(UICollectionViewCell)
