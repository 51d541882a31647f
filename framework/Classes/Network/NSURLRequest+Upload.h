// Requests that carry a body.
#pragma once
#include "platform/Foundation/Web/NSURLRequest.h"

Ref<NSMutableURLRequest> requestWithURLBody(const Ref<NSURL>& url, const Data& body);  // a POST
