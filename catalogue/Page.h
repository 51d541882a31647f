// What every page of the site is made from: one template, in the colours of the application.
#pragma once
#include <string>
#include <string_view>

#include "catalogue/Question.h"

std::string html(std::string_view text);         // as text on a page, or between quotes
std::string escapedPart(std::string_view text);  // as one value in an address

struct Page {
  std::string title, content;  // the content is HTML already
  std::string picture = {};    // its address, if there is one; it stands above both
};
void answerWith(Question& question, const Page& page, int status = 200);
