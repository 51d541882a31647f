#include "catalogue/Catalogue.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "catalogue/JSON.h"
#include "catalogue/Pictures.h"
#include "catalogue/Streams.h"

using json::list;
using json::object;
using json::text;

static constexpr char asJSON[] = "Content-Type: application/json; charset=utf-8\r\n";

static double now() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
// Without a zone: it is the device's, which stands beside the catalogue.
static std::string dateText(double since1970) {
  auto seconds = time_t(since1970);
  tm parts;
  char text[32];
  strftime(text, sizeof text, "%FT%T", localtime_r(&seconds, &parts));
  return text;
}

// ---- questions and who answers them

struct Catalogue::Question {
  HTTPExchange& exchange;
  std::vector<std::string> names = {};  // what stood in the path where its pattern has a *
  std::map<std::string, std::string> parameters = parametersOf(exchange.request.query);

  int language() const {  // that of the site, unless another one is asked for
    auto locale = parameters.find("locale");
    if (locale != parameters.end()) return languageNamed(locale->second);
    return exchange.request.header("host").starts_with("www.fr.") ? french : english;
  }
  size_t number(const std::string& name, size_t otherwise) const {
    auto found = parameters.find(name);
    return found == parameters.end() ? otherwise : size_t(atoll(found->second.c_str()));
  }
  void answer(const std::string& body) { exchange.answer(200, body, asJSON); }
  void refuse(int status, const std::string& reason) {
    exchange.answer(status, object({{"status", "-1"}, {"message", text(reason)}}), asJSON);
  }
};

static std::vector<std::string> partsOf(const std::string& path) {
  std::vector<std::string> parts;
  std::istringstream rest(path);
  for (std::string part; std::getline(rest, part, '/');)
    if (!part.empty()) parts.push_back(withoutEscapes(part));
  return parts;
}
static bool fits(const std::string& pattern, const std::vector<std::string>& parts, std::vector<std::string>& names) {
  auto expected = partsOf(pattern);
  names.clear();
  for (size_t i = 0; i < expected.size() && expected.size() == parts.size(); ++i)
    if (expected[i] == "*")
      names.push_back(parts[i]);
    else if (expected[i] != parts[i])
      return false;
  return expected.size() == parts.size();
}

void Catalogue::answer(HTTPExchange& exchange) {
  static const struct {
    const char *method, *path;
    Answer answer;
    bool needsKey = true;
  } answers[] = {
      {"GET", "banner/*", &Catalogue::banner},
      {"GET", "api/v2/json/channel/all/*", &Catalogue::allChannels},
      {"GET", "api/v2/json/channel/content/*", &Catalogue::channelFilms},
      {"GET", "api/v4/channels", &Catalogue::allChannels},
      {"GET", "api/v4/channels/*/films", &Catalogue::channelFilms},
      {"GET", "api/v4/partners", &Catalogue::allPartners},
      {"GET", "api/v4/partners/*", &Catalogue::partner},
      {"GET", "api/v4/partners/*/films", &Catalogue::partnerFilms},
      {"GET", "api/v4/films", &Catalogue::search},
      {"GET", "api/v4/films/*", &Catalogue::film},
      {"GET", "api/v4/films/*/related-films", &Catalogue::relatedFilms},
      {"GET", "api/v4/accounts/*/active-rentals", &Catalogue::rentals},
      {"POST", "api/v2/json/newsletter/subscribe", &Catalogue::subscribe, false},
      {"POST", "api/v2/json/stat/player_event/*", &Catalogue::note, false},
      {"POST", "sessions", &Catalogue::logIn},
      {"POST", "sessions/logout", &Catalogue::logOut},
      {"POST", "sessions/update-token", &Catalogue::renewToken},
      {"GET", "sessions/mobile-entry", &Catalogue::rentPage},
      {"GET", "film/*/rent", &Catalogue::rentHere, false},
      {"GET", "pictures/*/*", &Catalogue::picture, false},
      {"GET", "logos/*/*", &Catalogue::logo, false},
      {"GET", "streams/*/*", &Catalogue::stream, false},
      {"GET", "captions/*/*", &Catalogue::captions, false},
  };
  if (answerBadly(exchange)) return;
  Question question{exchange};
  auto parts = partsOf(exchange.request.path);
  bool hasKey = question.parameters["api_key"] == apiKey || exchange.request.header("api_key") == apiKey;
  for (auto& [method, path, answer, needsKey] : answers)
    if (exchange.request.method == method && fits(path, parts, question.names))
      return needsKey && !hasKey ? question.refuse(403, "The key is missing.") : (this->*answer)(question);
  question.refuse(404, "There is nothing here.");
}

void Catalogue::answerInstead(const std::string& part, HTTPServer::Handler answer, int times) {
  std::lock_guard guard(lock_);
  instead_.push_back({part, std::move(answer), times});
}
bool Catalogue::answerBadly(HTTPExchange& exchange) {
  HTTPServer::Handler answer;
  {
    std::lock_guard guard(lock_);
    asked_.push_back(exchange.request);
    auto isMeant = [&](auto& i) { return exchange.request.path.find(i.part) != std::string::npos; };
    auto found = std::find_if(instead_.rbegin(), instead_.rend(), isMeant);
    if (found == instead_.rend()) return false;
    answer = found->answer;
    if (found->times && !--found->times) instead_.erase(found.base() - 1);
  }
  answer(exchange);
  return true;
}
std::vector<HTTPRequest> Catalogue::asked(const std::string& part) {
  std::lock_guard guard(lock_);
  auto all = asked_;
  std::erase_if(all, [&](auto& request) { return request.path.find(part) == std::string::npos; });
  return all;
}

// ---- films

struct Catalogue::Listed {  // a film, or one of its doubles in a long list
  const Film* film;
  size_t round = 0;
  std::string slug() const { return std::string(film->slug) + (round ? "-" + std::to_string(round + 1) : ""); }
  std::string title(int language) const {
    return std::string(film->titles[language]) + (round ? " " + std::to_string(round + 1) : "");
  }
};

static const Film* filmNamed(const std::string& slug) {
  auto all = films();
  for (auto& name : {slug, slug.substr(0, slug.rfind('-'))}) {
    auto found = std::find_if(all.begin(), all.end(), [&](auto& film) { return film.slug == name; });
    if (found != all.end()) return &*found;
  }
  return nullptr;
}
static const Partner& partnerOf(const Film& film) {
  return partners()[size_t(&film - films().data()) % partners().size()];
}
static bool isFree(const Film& film) { return (&film - films().data()) % 4 != 3; }

std::vector<Catalogue::Listed> Catalogue::chosen(const std::function<bool(const Film&)>& fits) const {
  std::vector<const Film*> some;
  for (auto& film : films())
    if (fits(film)) some.push_back(&film);
  std::vector<Listed> all;
  size_t length = length_ == films().size() ? some.size() : some.empty() ? 0 : size_t(length_);
  for (size_t i = 0; i < length; ++i) all.push_back({some[i % some.size()], i / some.size()});
  return all;
}

std::string Catalogue::described(const Listed& listed, int language) const {
  auto& film = *listed.film;
  auto name = std::string(film.slug);
  auto at = [&](const std::string& path) { return text(address(path)); };
  auto stream = [&](const std::string& size) {
    return object({{"16/9", object({{"url", at("streams/" + name + "/" + size + ".mp4")}})}});
  };
  auto all = std::string(film.texts[language]);
  return object(
      {{"slug", text(listed.slug())},
       {"type", text("film")},
       {"title", text(listed.title(language))},
       {"subtitle", text(std::string(film.givenName) + " " + std::string(film.familyName))},
       {"excerpt", text(all.substr(0, all.find(". ") + 1 ? all.find(". ") + 1 : all.size()))},
       {"summary", text("<p>" + all + "</p>")},
       {"director", list({object({{"surname", text(film.givenName)}, {"name", text(film.familyName)}})})},
       {"time", text("PT" + std::to_string(film.minutes / 60) + "H" + std::to_string(film.minutes % 60) + "M")},
       {"year", std::to_string(film.year)},
       {"thumbnail", at("pictures/" + name + "/480x270.jpg")},
       {"big_thumbnail_URL", at("pictures/" + name + "/1024x576.jpg")},
       {"mobile_versions", object({{"360p", stream("360p")}, {"480p", stream("480p")}, {"720p", stream("720p")}})},
       {"trailer", object({{"480p", stream("trailer")}})},
       {"captions", object({{"en", at("captions/" + name + "/en.ttxt")}, {"fr", at("captions/" + name + "/fr.ttxt")}})},
       {"is_free", isFree(film) ? "true" : "false"},
       {"partner_slug", text(partnerOf(film).slug)}});
}

// The part that the question asks for, by pages or by places.
std::string Catalogue::page(const std::vector<Listed>& films, const Question& question) const {
  size_t length = question.number("per_page", question.number("qte", films.size()));
  size_t begin = question.number("at_index", (std::max<size_t>(question.number("page", 1), 1) - 1) * length);
  std::vector<std::string> page;
  for (size_t i = begin; i < films.size() && i - begin < length; ++i)
    page.push_back(described(films[i], question.language()));
  return object({{"data", list(page)}});
}

void Catalogue::banner(Question& question) {
  question.parameters["locale"] = question.names[0];
  static constexpr std::string_view featured[] = {"keeper-of-the-ninth-light",
                                                  "the-cartographers-daughter",
                                                  "snow-on-the-line",
                                                  "kites-over-kilometre-zero",
                                                  "what-the-dunes-keep",
                                                  "the-last-ferry",
                                                  "moth-season"};
  std::vector<std::string> items;
  for (auto slug : featured) {
    auto page = text(address("film/" + std::string(slug)));
    auto film = described({filmNamed(std::string(slug))}, question.language());
    items.push_back(film.substr(0, film.size() - 1) + ",\"url\":" + page + "}");
  }
  question.answer(object({{"data", list(items)}}));
}
void Catalogue::channelFilms(Question& question) {
  auto& name = question.names[0];
  auto fits = [&](const Film& film) {
    if (name == "kids_cartoon" || name == "Animation_enfant") return film.channel == "animation";
    if (name == "most_popular" || name == "plus_vus") return film.year > 2012;
    return film.channel == name;
  };
  if (name == "Animation_enfant" || name == "plus_vus") question.parameters["locale"] = "fr";
  question.answer(page(chosen(fits), question));
}
void Catalogue::partnerFilms(Question& question) {
  auto fits = [&](const Film& film) { return partnerOf(film).slug == question.names[0]; };
  question.answer(page(chosen(fits), question));
}
void Catalogue::search(Question& question) {
  auto small = [](std::string text) {
    for (auto& c : text) c = char(tolower(c));
    return text;
  };
  auto wanted = small(question.parameters["q"]);
  auto fits = [&](const Film& film) {
    auto& title = film.titles[question.language()];
    std::string words(title);
    for (auto text : {film.givenName, film.familyName, film.texts[question.language()]})
      words += " " + std::string(text);
    return small(words).find(wanted) != std::string::npos;
  };
  question.answer(page(chosen(fits), question));
}
void Catalogue::film(Question& question) {
  auto film = filmNamed(question.names[0]);
  if (!film) return question.refuse(404, "There is no such film.");
  question.answer(described({film}, question.language()));
}
void Catalogue::relatedFilms(Question& question) {
  auto film = filmNamed(question.names[0]);
  if (!film) return question.refuse(404, "There is no such film.");
  question.answer(
      page(chosen([&](auto& other) { return other.channel == film->channel && &other != film; }), question));
}

// ---- channels and partners

void Catalogue::allChannels(Question& question) {
  if (!question.names.empty()) question.parameters["locale"] = question.names[0];
  std::vector<std::string> all;
  for (auto& channel : channels()) {
    auto shown = std::find_if(films().begin(), films().end(), [&](auto& film) { return film.channel == channel.slug; });
    all.push_back(object({{"id", text(channel.slug)},
                          {"slug", text(channel.slug)},
                          {"title", text(channel.titles[question.language()])},
                          {"description", text(channel.texts[question.language()])},
                          {"thumbnail", text(address("pictures/" + std::string(shown->slug) + "/480x270.jpg"))},
                          {"language", text(question.language() == french ? "fr" : "en")}}));
  }
  question.answer(object({{"data", list(all)}}));
}

static std::string describedPartner(const Partner& partner, const Catalogue& catalogue, int language) {
  auto logo = [&](const std::string& kind) {
    return text(catalogue.address("logos/" + std::string(partner.slug) + "/" + kind + ".png"));
  };
  return object({{"slug", text(partner.slug)},
                 {"name", text(partner.name)},
                 {"title", text(partner.name)},
                 {"description", text(partner.texts[language])},
                 {"rental_desc", text(language == french ? "Location de 48 heures." : "Rented for 48 hours.")},
                 {"thumbnail", logo("normal")},
                 {"logo_crop_normal", logo("normal")},
                 {"logo_crop_inverse", logo("inverse")},
                 {"site_url", text("https://example.org/" + std::string(partner.slug))},
                 {"bg_color", text(partner.colour)},
                 {"text_color", text("#FFFFFF")},
                 {"created_at", text("2014-01-15T09:00:00Z")},
                 {"last_updated", text("2015-03-01T09:00:00Z")}});
}
void Catalogue::allPartners(Question& question) {
  std::vector<std::string> all;
  for (auto& partner : partners()) all.push_back(describedPartner(partner, *this, question.language()));
  question.answer(object({{"data", list(all)}}));
}
void Catalogue::partner(Question& question) {
  for (auto& partner : partners())
    if (partner.slug == question.names[0])
      return question.answer(describedPartner(partner, *this, question.language()));
  question.refuse(404, "There is no such partner.");
}

// ---- members

std::string Catalogue::session() {
  std::lock_guard guard(lock_);
  auto token = "token-" + std::to_string(++sessions_);
  tokens_.insert(token);
  return object({{"token", text(token)}, {"username", text(member)}});
}
bool Catalogue::isMember(const Question& question) {
  std::lock_guard guard(lock_);
  return tokens_.contains(question.exchange.request.header("uuid_user"));
}
void Catalogue::logIn(Question& question) {
  auto form = parametersOf(question.exchange.request.body);
  if (form["username"] != member || form["password"] != password)
    return question.refuse(401, "Nobody has this name and password.");
  question.answer(session());
}
void Catalogue::renewToken(Question& question) {
  if (!isMember(question)) return question.refuse(401, "Log in first.");
  question.answer(session());
}
void Catalogue::logOut(Question& question) {
  if (!isMember(question)) return question.refuse(401, "Log in first.");
  std::lock_guard guard(lock_);
  tokens_.erase(question.exchange.request.header("uuid_user"));
  question.answer(object({{"status", "1"}}));
}

void Catalogue::rent(const std::string& film, double seconds) {
  std::lock_guard guard(lock_);
  rentals_[film] = now() + seconds;
}
void Catalogue::rentals(Question& question) {
  if (!isMember(question) || question.names[0] != member) return question.refuse(401, "Log in first.");
  std::lock_guard guard(lock_);
  std::erase_if(rentals_, [](auto& rental) { return rental.second < now(); });
  std::vector<std::string> all;
  for (auto& [slug, end] : rentals_)
    if (auto film = filmNamed(slug))
      all.push_back(object({{"film_slug", text(slug)},
                            {"film_title", text(film->titles[question.language()])},
                            {"film_thumbnail", text(address("pictures/" + slug + "/480x270.jpg"))},
                            {"film_jacket", text(address("pictures/" + slug + "/440x600.jpg"))},
                            {"expiration_date", text(dateText(end))}}));
  question.answer(object({{"data", list(all)}}));
}

static std::string html(std::string_view words) {
  std::string result;
  for (char c : words) result += c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '"' ? "&quot;" : std::string(1, c);
  return result;
}
void Catalogue::rentPage(Question& question) {
  if (!isMember(question)) return question.refuse(401, "Log in first.");
  auto next = question.parameters["next"];
  auto film = filmNamed(next.substr(next.rfind('/') + 1));
  if (!film) return question.refuse(404, "There is no such film.");
  auto link = "/film/" + std::string(film->slug) + "/rent?from=" + question.parameters["from"];
  question.exchange.answer(200,
                           "<!DOCTYPE html><title>" + html(film->titles[english]) + "</title><h1>" +
                               html(film->titles[english]) + "</h1><a href=\"" + html(link) +
                               "\">Rent it for 48 hours</a>",
                           "Content-Type: text/html; charset=utf-8\r\n");
}
void Catalogue::rentHere(Question& question) {
  rent(question.names[0], 48 * 3600);
  question.exchange.redirect(question.parameters["from"]);
}

void Catalogue::subscribe(Question& question) {
  auto form = parametersOf(question.exchange.request.body);
  bool isAddress = form["email"].find('@') != std::string::npos && form["api_key"] == apiKey;
  question.answer(object({{"status", isAddress ? "1" : "-2"}}));
}
void Catalogue::note(Question& question) { question.answer(object({{"status", "1"}})); }

// ---- pictures, streams, captions

std::string Catalogue::made(const std::string& path, const std::function<std::string()>& make) {
  {
    std::lock_guard guard(lock_);
    if (auto found = made_.find(path); found != made_.end()) return found->second;
  }
  auto fresh = make();  // the others need not wait for it
  std::lock_guard guard(lock_);
  return made_.emplace(path, std::move(fresh)).first->second;
}

void Catalogue::picture(Question& question) {
  auto film = filmNamed(question.names[0]);
  int width = 0, height = 0;
  if (!film || sscanf(question.names[1].c_str(), "%dx%d.jpg", &width, &height) != 2 || width < 1 || height < 1 ||
      width > 4096 || height > 4096)
    return question.refuse(404, "There is no such picture.");
  auto picture = made(question.exchange.request.path, [&] { return pictureOf(*film, width, height); });
  question.exchange.answer(200, picture, "Content-Type: image/jpeg\r\n");
}
void Catalogue::logo(Question& question) {
  for (auto& partner : partners())
    if (partner.slug == question.names[0])
      return question.exchange.answer(200, logoOf(partner, 480, 120, question.names[1] == "inverse.png"),
                                      "Content-Type: image/png\r\n");
  question.refuse(404, "There is no such logo.");
}
void Catalogue::stream(Question& question) {
  auto film = filmNamed(question.names[0]);
  if (!film) return question.refuse(404, "There is no such film.");
  for (auto quality : {"360p", "480p", "720p", "trailer"})
    if (question.names[1] == quality + std::string(".mp4")) {
      auto stream = made(question.exchange.request.path, [&] { return streamOf(*film, quality); });
      return question.exchange.answerPart(stream, "Content-Type: video/mp4\r\n");
    }
  question.refuse(404, "There is no such quality.");
}
void Catalogue::captions(Question& question) {
  auto film = filmNamed(question.names[0]);
  if (!film) return question.refuse(404, "There is no such film.");
  question.exchange.answer(200, captionsOf(*film, languageNamed(question.names[1])),
                           "Content-Type: text/xml; charset=utf-8\r\n");
}

// ---- beginning

Catalogue::Catalogue()
    : server_([this](auto& exchange) { answer(exchange); },
              authority_.signedFor({"localhost", "www.localhost", "www.fr.localhost"})) {
  rent("paper-lanterns", 300);
  rent("the-cartographers-daughter", 3 * 3600);
  rent("concrete-summer", 40 * 3600);
}

void Catalogue::writeBundle(const std::string& resources, const std::string& folder) const {
  namespace fs = std::filesystem;
  static const std::string authorityName = "catalogue.pem", anywhere = "localhost:8443";
  for (auto& entry : fs::directory_iterator(resources))
    if (entry.path().filename() != "Info.plist")
      fs::create_symlink(fs::absolute(entry.path()), folder / entry.path().filename());
  std::ofstream(folder + "/" + authorityName) << authority();
  std::stringstream settings;
  settings << std::ifstream(resources + "/Info.plist").rdbuf();
  auto text = settings.str();
  for (size_t at = 0; (at = text.find(anywhere, at)) != text.npos;) text.replace(at, anywhere.size(), host());
  std::ofstream(folder + "/Info.plist") << text;
}
