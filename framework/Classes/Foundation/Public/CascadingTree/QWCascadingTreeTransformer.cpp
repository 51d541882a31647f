/*
 * Holds only the class's IMPLEMENT line, as its methods are defined in the header.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeTransformer.h"

IMPLEMENT(QWCascadingTreeTransformer)
