// One request to the catalogue: what is asked for, in which language, and how it is answered.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "catalogue/HTTPServer.h"

struct Question {
  HTTPExchange& exchange;
  std::vector<std::string> names = {};  // what stood in the path where its pattern has a *
  std::map<std::string, std::string> parameters = parametersOf(exchange.request.query);

  bool isFor(const std::string& method, const std::string& pattern);  // then it knows the names
  std::string header(const std::string& name) const { return exchange.request.header(name); }
  int language() const;  // that of the site, unless another one is asked for
  size_t number(const std::string& name, size_t otherwise) const;

  void answer(const std::string& json);
  void refuse(int status, const std::string& reason);
};
