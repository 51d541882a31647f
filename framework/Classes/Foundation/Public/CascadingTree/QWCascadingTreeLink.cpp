/*
 * Holds just the IMPLEMENT line, since the methods are inline in the header.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeLink.h"

IMPLEMENT(QWCascadingTreeLink)
