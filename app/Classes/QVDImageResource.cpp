#include "app/Classes/QVDImageResource.h"

IMPLEMENT(QVDImageResource)

void QVDImageResource::encodeWithCoder(NSCoder& coder) { super::encodeWithCoder(coder); }
