// Creates requests that have a body.
#pragma once
#include "platform/Foundation/Web/NSURLRequest.h"

Ref<NSMutableURLRequest> requestWithURLBody(const Ref<NSURL>& url, const Data& body);  // a POST request
