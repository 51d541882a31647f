#include "app/Classes/Classes-iPad/ZUVOdeearance.h"

IMPLEMENT(ZUVOdeearance)
