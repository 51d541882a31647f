// The HTML template for all pages of the site, in the colours of the application.
#pragma once
#include <string>
#include <string_view>

#include "catalogue/Question.h"

std::string html(std::string_view text);         // escapes text for a page, or for an attribute in quotes
std::string escapedPart(std::string_view text);  // percent-encodes a value for a URL

struct Page {
  std::string title, content;  // `content` is HTML, so its texts must already be escaped
  std::string picture = {};    // URL of the picture above the title, or empty
};
void answerWith(Question& question, const Page& page, int status = 200);
