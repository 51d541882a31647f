// A request to the catalogue, with its parameters, its language and ways to answer it.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "catalogue/HTTPServer.h"

struct Question {
  HTTPExchange& exchange;
  std::vector<std::string> names = {};  // the parts of the path that match a * in the pattern
  std::map<std::string, std::string> parameters = parametersOf(exchange.request.query);

  bool isFor(const std::string& method, const std::string& pattern);  // if true, it also sets `names`
  std::string header(const std::string& name) const { return exchange.request.header(name); }
  int language() const;  // from the parameter `locale`, otherwise from the host name
  size_t number(const std::string& name, size_t defaultValue) const;

  void answer(const std::string& json);
  void refuse(int status, const std::string& reason);
};
