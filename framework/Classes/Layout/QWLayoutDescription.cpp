/*
 * Defines a plain data class whose list of boxes starts empty, not null.
 */
#include "framework/Classes/Layout/QWLayoutDescription.h"

IMPLEMENT(QWLayoutDescription)
