#include "platform/UIKit/CAEmitterLayer.h"

IMPLEMENT(CAEmitterLayer)
IMPLEMENT(CAEmitterCell)
