// The pages that the application opens for its members: to rent a film, to see what they have rented, to register. Each
// speaks the language of its site, and leads only to others of it or back into the application.
#pragma once
#include "catalogue/Members.h"
#include "catalogue/Question.h"

bool answerWithPage(Question& question, Members& members);  // false where there is no such page
void answerPlainly(Question& question);                     // without a secure connection: the end of the newsletter
void refuseWithPage(Question& question, int status, const char* english, const char* french);
