// The web pages that the application opens for its members: to rent a film, to see their rentals, to register. They are
// in English or French, and link only to each other or back to the application.
#pragma once
#include "catalogue/Members.h"
#include "catalogue/Question.h"

bool answerWithPage(Question& question, Members& members);  // false if there is no such page
void answerPlainly(Question& question);  // serves the newsletter's page, the only one over plain HTTP
void refuseWithPage(Question& question, int status, const char* english, const char* french);
