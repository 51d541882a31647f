#include "catalogue/Question.h"

#include <sstream>

#include "catalogue/Films.h"
#include "catalogue/JSON.h"

static constexpr char asJSON[] = "Content-Type: application/json; charset=utf-8\r\n";

static std::vector<std::string> partsOf(const std::string& path) {
  std::vector<std::string> parts;
  std::istringstream rest(path);
  for (std::string part; std::getline(rest, part, '/');)
    if (!part.empty()) parts.push_back(withoutEscapes(part));
  return parts;
}
bool Question::isFor(const std::string& method, const std::string& pattern) {
  auto parts = partsOf(exchange.request.path), expected = partsOf(pattern);
  if (exchange.request.method != method || expected.size() != parts.size()) return false;
  names.clear();
  for (size_t i = 0; i < expected.size(); ++i)
    if (expected[i] == "*")
      names.push_back(parts[i]);
    else if (expected[i] != parts[i])
      return false;
  return true;
}

int Question::language() const {
  auto locale = parameters.find("locale");
  if (locale != parameters.end()) return languageNamed(locale->second);
  return header("host").starts_with("www.fr.") ? french : english;
}
size_t Question::number(const std::string& name, size_t defaultValue) const {
  auto found = parameters.find(name);
  return found == parameters.end() ? defaultValue : size_t(atoll(found->second.c_str()));
}

void Question::answer(const std::string& json) { exchange.answer(200, json, asJSON); }
void Question::refuse(int status, const std::string& reason) {
  exchange.answer(status, json::object({{"status", "-1"}, {"message", json::text(reason)}}), asJSON);
}
