#include "framework/Classes/Foundation/Public/Document/QWDocument.h"

IMPLEMENT(QWDocument)
