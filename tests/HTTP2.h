// Lets a secure server speak HTTP/2, as film sites do. Its handler stays the same:
//
//   HTTPServer server(handler, certificate);
//   speakHTTP2(server);  // or a whole catalogue: speakHTTP2(catalogue.secureServer())
//
// JSON is sent without a Content-Length, as by servers that compress it, so only the end of the stream marks its end.
// If a handler calls `stall()` after the last byte of a response, the call returns once all of it has been sent.
#pragma once
#include "catalogue/HTTPServer.h"

void speakHTTP2(HTTPServer& server);
