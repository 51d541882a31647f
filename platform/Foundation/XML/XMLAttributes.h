// The library compares each attribute of an element with all the others: a megabyte of them takes it minutes.
#pragma once
#include <string_view>

bool hasTooManyAttributes(std::string_view xml);  // in one element
