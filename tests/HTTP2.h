// Lets a secure server speak HTTP/2, as film sites do. Its handler answers as before:
//
//   HTTPServer server(handler, certificate);
//   speakHTTP2(server);  // or a whole catalogue: speakHTTP2(catalogue.secureServer())
//
// JSON arrives without its Content-Length, as from a server that compresses it: only the end of the stream ends it.
// A handler's `stall()` after the last byte of an answer returns once the client has been sent all of it.
#pragma once
#include "catalogue/HTTPServer.h"

void speakHTTP2(HTTPServer& server);
