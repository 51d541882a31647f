#include "platform/CoreAnimation/CAEmitterLayer.h"

IMPLEMENT(CAEmitterLayer)
IMPLEMENT(CAEmitterCell)
