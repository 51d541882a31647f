#include "platform/Foundation/Web/NSURLAuthenticationChallenge.h"

IMPLEMENT(NSURLAuthenticationChallenge)
