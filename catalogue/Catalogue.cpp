/*
 * Answers an application's requests for films, partners, sessions and media. answer() first lets a
 * replacement take the request, then finds its route, checks the key and calls the handler; what
 * has no route goes to the web pages or ends as a 404. Handlers of film lists choose with
 * matchingFilms(), cut out a part with page() and write each film with filmJSON(). One lock guards
 * the replacements, the recorded requests and the cache, and is released before a replacement
 * answers or a picture is made. writeBundle() copies the application's resources and points them
 * to this server.
 */
#include "catalogue/Catalogue.h"

#include <QString>
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "catalogue/JSON.h"
#include "catalogue/Pictures.h"
#include "catalogue/Site.h"
#include "catalogue/Streams.h"

using json::list;
using json::object;
using json::text;

// Seconds since 1970 by the wall clock. The ends of rentals are absolute times on this clock.
static double now() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
// Returns a date without a time zone. The application takes it for local time, which is right because it runs on the
// same machine.
static std::string dateText(double since1970) {
  // Cuts off fractions of a second. The result has 19 characters, such as 2015-03-01T09:00:00, and
  // fits into `text`. localtime_r writes to `parts` instead of a buffer that all threads share.
  auto seconds = time_t(since1970);
  tm parts;
  char text[32];
  strftime(text, sizeof text, "%FT%T", localtime_r(&seconds, &parts));
  return text;
}

// ---- requests and their handlers

void Catalogue::answer(HTTPExchange& exchange) {
  // The first route that fits is used. Each `*` stands for a part of the path that the handler
  // finds in `question.names`, in the same order. Old and new paths can share a handler:
  // allChannels() gets a name from the first and none from the second.
  static const struct {
    const char *method, *path;
    Answer answer;
    // The URLs of pictures, logos, streams and captions are handed out without a key, so their
    // routes can't ask for one. subscribe() checks the key in its form itself.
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
      {"POST", "api/v2/json/stat/player_event/*", &Catalogue::acceptEvent, false},
      {"POST", "sessions", &Catalogue::logIn},
      {"POST", "sessions/logout", &Catalogue::logOut},
      {"POST", "sessions/update-token", &Catalogue::renewToken},
      {"GET", "pictures/*/*", &Catalogue::picture, false},
      {"GET", "logos/*/*", &Catalogue::logo, false},
      {"GET", "streams/*/*", &Catalogue::stream, false},
      {"GET", "captions/*/*", &Catalogue::captions, false},
  };
  // Comes before the routes and the key, so a replacement can take any path, and each request is
  // recorded even if it is refused later.
  if (answerWithReplacement(exchange)) return;
  Question question{exchange};
  bool hasKey = question.parameters["api_key"] == apiKey || exchange.request.header("api_key") == apiKey;
  for (auto& [method, path, answer, needsKey] : answers)
    if (question.isFor(method, path))
      return needsKey && !hasKey ? question.refuse(403, "The key is missing.") : (this->*answer)(question);
  if (answerWithPage(question, members_)) return;
  // Paths of the interface get a plain refusal; others get a page in English or French.
  if (exchange.request.path.starts_with("/api/")) return question.refuse(404, "There is nothing here.");
  refuseWithPage(question, 404, "There is nothing here.", "Il n’y a rien ici.");
}

void Catalogue::answerInstead(const std::string& part, HTTPServer::Handler answer, int times) {
  std::lock_guard guard(lock_);
  // Later replacements are appended, and the search in answerWithReplacement() runs from the back,
  // so they hide earlier ones that match the same path until they are used up.
  replacements_.push_back({part, std::move(answer), times});
}
bool Catalogue::answerWithReplacement(HTTPExchange& exchange) {
  HTTPServer::Handler answer;
  {
    std::lock_guard guard(lock_);
    requests_.push_back(exchange.request);
    if (!exchange.request.path.starts_with("/api/")) requests_.back().body.clear();  // it may contain a password
    auto matches = [&](auto& i) { return exchange.request.path.find(i.part) != std::string::npos; };
    auto found = std::find_if(replacements_.rbegin(), replacements_.rend(), matches);
    if (found == replacements_.rend()) return false;
    // Copied, because the entry may be erased below and the handler is called after the lock is
    // released.
    answer = found->answer;
    // With `times` 2, the first match leaves 1 and the second leaves 0, which erases the entry. An
    // entry that starts at 0 skips the countdown and stays. base() points one place behind the
    // element of a reverse iterator, hence the - 1.
    if (found->times && !--found->times) replacements_.erase(found.base() - 1);
  }
  // Called without the lock, which isn't recursive: a handler that calls answerInstead() or
  // asked() would otherwise block itself.
  answer(exchange);
  return true;
}
std::vector<HTTPRequest> Catalogue::asked(const std::string& part) {
  std::lock_guard guard(lock_);
  // A copy, so the caller can read it while further requests are recorded.
  auto all = requests_;
  std::erase_if(all, [&](auto& request) { return request.path.find(part) == std::string::npos; });
  return all;
}

// ---- films

struct Catalogue::ListedFilm {  // a film, or a numbered copy of it in a long list
  const Film* film;
  // 0 is the film itself. Round 1 adds "-2" to the slug and " 2" to the title, so copies are
  // numbered from 2.
  size_t round = 0;
  std::string slug() const { return std::string(film->slug) + (round ? "-" + std::to_string(round + 1) : ""); }
  std::string title(int language) const {
    return std::string(film->titles[language]) + (round ? " " + std::to_string(round + 1) : "");
  }
};

std::vector<Catalogue::ListedFilm> Catalogue::matchingFilms(const std::function<bool(const Film&)>& fits) const {
  std::vector<const Film*> matching;
  for (auto& film : films())
    if (fits(film)) matching.push_back(&film);
  std::vector<ListedFilm> all;
  // While `length_` equals the number of films, its initial value, each match is listed once.
  // Otherwise the list gets exactly `length_` entries, or none if nothing matches, which also
  // keeps the loop from dividing by zero.
  size_t length = length_ == films().size() ? matching.size() : matching.empty() ? 0 : size_t(length_);
  // With 3 matches and a length of 7, the films are 0, 1, 2, 0, 1, 2, 0 and their rounds 0, 0, 0,
  // 1, 1, 1, 2.
  for (size_t i = 0; i < length; ++i) all.push_back({matching[i % matching.size()], i / matching.size()});
  return all;
}

std::string Catalogue::filmJSON(const ListedFilm& listed, int language) const {
  auto& film = *listed.film;
  // The film's own slug, not the numbered one, so copies in a long list share the pictures,
  // streams and captions of their film.
  auto name = std::string(film.slug);
  auto at = [&](const std::string& path) { return text(address(path)); };
  auto stream = [&](const std::string& size) {
    return object({{"16/9", object({{"url", at("streams/" + name + "/" + size + ".mp4")}})}});
  };
  auto captions = [&](const char* code) { return at("captions/" + name + "/" + code + ".ttxt"); };
  // A film without streams or captions still has these fields, as empty objects.
  std::string streams = "{}", trailer = "{}", captionFiles = "{}";
  if (hasStream(film)) {
    streams = object({{"360p", stream("360p")}, {"480p", stream("480p")}, {"720p", stream("720p")}});
    trailer = object({{"480p", stream("trailer")}});
  }
  if (hasCaptions(film)) captionFiles = object({{"en", captions("en")}, {"fr", captions("fr")}});
  auto all = std::string(film.texts[language]);
  return object(
      {{"slug", text(listed.slug())},
       {"type", text(isPage(film) ? "hyperlink" : "film")},
       {"title", text(listed.title(language))},
       {"subtitle", text(std::string(film.givenName) + " " + std::string(film.familyName))},
       {"excerpt", text(all.substr(0, all.find(". ") + 1 ? all.find(". ") + 1 : all.size()))},
       {"summary", text("<p>" + all + "</p>")},
       {"director", list({object({{"surname", text(film.givenName)}, {"name", text(film.familyName)}})})},
       {"time", text("PT" + std::to_string(film.minutes / 60) + "H" + std::to_string(film.minutes % 60) + "M")},
       {"year", std::to_string(film.year)},
       {"thumbnail", at("pictures/" + name + "/480x270.jpg")},
       {"big_thumbnail_URL", at("pictures/" + name + "/1024x576.jpg")},
       {"mobile_versions", streams},
       {"trailer", trailer},
       {"captions", captionFiles},
       {"is_free", isFree(film) ? "true" : "false"},
       {"partner_slug", text(partnerOf(film).slug)}});
}

// Returns the requested part of the list: a page (`page`, `per_page`), or a number of films from an index on
// (`at_index`, `qte`).
std::string Catalogue::page(const std::vector<ListedFilm>& films, const Question& question) const {
  // `per_page` goes before `qte`, and without either the length is the whole list.
  size_t length = question.number("per_page", question.number("qte", films.size()));
  // `page` counts from 1, and 0 is treated as 1. With page=3 and per_page=20, the part begins at
  // 40 and ends with film 59. `at_index` overrides this: at_index=10 and qte=5 give films 10 to
  // 14. A beginning behind the end gives an empty list.
  size_t begin = question.number("at_index", (std::max<size_t>(question.number("page", 1), 1) - 1) * length);
  std::vector<std::string> page;
  // Comparing i - begin instead of adding `length` to `begin` avoids an overflow for a huge
  // length.
  for (size_t i = begin; i < films.size() && i - begin < length; ++i)
    page.push_back(filmJSON(films[i], question.language()));
  return object({{"data", list(page)}});
}

void Catalogue::banner(Question& question) {
  // The locale is part of this path. It is stored as a parameter before question.language() is
  // called, as if the query had contained it.
  question.parameters["locale"] = question.names[0];
  // Each of these slugs must belong to a film, because the result of filmNamed() is used without a
  // check.
  static constexpr std::string_view featured[] = {
      "keeper-of-the-ninth-light", "the-cartographers-daughter", "snow-on-the-line", "kites-over-kilometre-zero",
      "what-the-dunes-keep",       "letters-from-the-coast",     "moth-season"};
  std::vector<std::string> items;
  for (auto slug : featured) {
    auto film = filmNamed(slug);
    auto page =
        text(address((isPage(*film) ? "works/" : "film/") + std::string(slug) + "?locale=" + question.names[0]));
    auto item = filmJSON({film}, question.language());
    // Adds a field to the finished JSON: the closing brace is removed, the URL is appended and the
    // object is closed again.
    items.push_back(item.substr(0, item.size() - 1) + ",\"url\":" + page + "}");
  }
  question.answer(object({{"data", list(items)}}));
}
void Catalogue::channelFilms(Question& question) {
  // Besides the slugs of channels, some names stand for selections: the two names for children
  // both mean the animation channel, and the two for popular films mean those made after 2012.
  auto& name = question.names[0];
  auto fits = [&](const Film& film) {
    if (name == "kids_cartoon" || name == "Animation_enfant") return film.channel == "animation";
    if (name == "most_popular" || name == "plus_vus") return film.year > 2012;
    return film.channel == name;
  };
  // These two names belong to the French site, so they decide the language whatever the query
  // says. This has to happen before page() asks for it.
  if (name == "Animation_enfant" || name == "plus_vus") question.parameters["locale"] = "fr";
  question.answer(page(matchingFilms(fits), question));
}
void Catalogue::partnerFilms(Question& question) {
  auto fits = [&](const Film& film) { return partnerOf(film).slug == question.names[0]; };
  question.answer(page(matchingFilms(fits), question));
}
// "Émile" becomes "emile", so a search ignores accents and capitals.
static QString withoutAccents(std::string_view text) {
  // Decomposition splits "É" into "E" and a combining accent, which can then be removed as a mark.
  // Typographic apostrophes become plain ones, so that either kind finds the other.
  auto letters = QString::fromUtf8(text.data(), qsizetype(text.size())).normalized(QString::NormalizationForm_D);
  return letters.removeIf([](QChar c) { return c.isMark(); }).replace(u'’', u'\'').toCaseFolded();
}
void Catalogue::search(Question& question) {
  auto searchText = withoutAccents(question.parameters["q"]);
  auto fits = [&](const Film& film) {
    auto language = question.language();
    std::string words;
    // The fields are joined with spaces, so a search for a given name followed by the family name
    // finds the film too.
    for (auto text : {film.titles[language], film.givenName, film.familyName, film.texts[language]})
      words += std::string(text) + " ";
    // Every text contains the empty one, so an empty search lists all films.
    return withoutAccents(words).contains(searchText);
  };
  question.answer(page(matchingFilms(fits), question));
}
void Catalogue::film(Question& question) {
  auto film = filmNamed(question.names[0]);
  if (!film) return question.refuse(404, "There is no such film.");
  question.answer(filmJSON({film}, question.language()));
}
void Catalogue::relatedFilms(Question& question) {
  auto film = filmNamed(question.names[0]);
  if (!film) return question.refuse(404, "There is no such film.");
  // The film itself is left out by comparing addresses, so filmNamed() has to return a pointer
  // into films() and not to a copy.
  question.answer(
      page(matchingFilms([&](auto& other) { return other.channel == film->channel && &other != film; }), question));
}

// ---- channels and partners

void Catalogue::allChannels(Question& question) {
  // Only the older path names a locale. For the newer one, `names` is empty and the request's own
  // language counts.
  if (!question.names.empty()) question.parameters["locale"] = question.names[0];
  std::vector<std::string> all;
  for (auto& channel : channels()) {
    // A channel has no picture of its own and shows that of its first film, so each channel needs
    // at least one.
    auto firstFilm =
        std::find_if(films().begin(), films().end(), [&](auto& film) { return film.channel == channel.slug; });
    all.push_back(object({{"id", text(channel.slug)},
                          {"slug", text(channel.slug)},
                          {"title", text(channel.titles[question.language()])},
                          {"description", text(channel.texts[question.language()])},
                          {"thumbnail", text(address("pictures/" + std::string(firstFilm->slug) + "/480x270.jpg"))},
                          {"language", text(question.language() == french ? "fr" : "en")}}));
  }
  question.answer(object({{"data", list(all)}}));
}

// A free function that gets the catalogue for its address(), since the URLs of the logos contain
// the host and port. They end in the names that logo() is asked for.
static std::string partnerJSON(const Partner& partner, const Catalogue& catalogue, int language) {
  auto logo = [&](const std::string& kind) {
    return text(catalogue.address("logos/" + std::string(partner.slug) + "/" + kind + ".png"));
  };
  return object(
      {{"slug", text(partner.slug)},
       {"name", text(partner.name)},
       {"title", text(partner.name)},
       {"description", text(partner.texts[language])},
       {"rental_desc", text(language == french ? "Une location dure 48 heures." : "A rental lasts 48 hours.")},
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
  for (auto& partner : partners()) all.push_back(partnerJSON(partner, *this, question.language()));
  question.answer(object({{"data", list(all)}}));
}
void Catalogue::partner(Question& question) {
  for (auto& partner : partners())
    if (partner.slug == question.names[0]) return question.answer(partnerJSON(partner, *this, question.language()));
  question.refuse(404, "There is no such partner.");
}

// ---- members

static void answerSession(Question& question, const Members& members, const std::string& token) {
  // An empty token stands for a failed renewal, so renewToken() can pass on its result unchecked.
  // logIn() checks beforehand, to give its own reason.
  if (token.empty()) return question.refuse(401, "Log in first.");
  question.answer(object({{"token", text(token)}, {"username", text(members.memberWith(token))}}));
}
void Catalogue::logIn(Question& question) {
  auto form = parametersOf(question.exchange.request.body);
  auto token = members_.logIn(form["username"], form["password"]);
  if (token.empty()) return question.refuse(401, "Nobody has this name and password.");
  answerSession(question, members_, token);
}
void Catalogue::renewToken(Question& question) {
  answerSession(question, members_, members_.renew(question.header("uuid_user")));
}
void Catalogue::logOut(Question& question) {
  auto token = question.header("uuid_user");
  // Checked before the token is given up, so logging out without a session is refused with 401
  // instead of being confirmed.
  if (members_.memberWith(token).empty()) return question.refuse(401, "Log in first.");
  members_.logOut(token);
  question.answer(object({{"status", "1"}}));
}

// Turns a duration into the absolute end that Members expects. Only for the first member; others
// are rented for through `members_` directly.
void Catalogue::rent(const std::string& film, double seconds) { members_.rent(member, film, now() + seconds); }
void Catalogue::rentals(Question& question) {
  auto requestingMember = members_.memberWith(question.header("uuid_user"));
  // The name in the path must be that of the member whose token was sent, so nobody can list the
  // rentals of another account. The empty name is ruled out first, as it means that the token
  // belongs to nobody.
  if (requestingMember.empty() || question.names[0] != requestingMember) return question.refuse(401, "Log in first.");
  std::vector<std::string> all;
  for (auto& [slug, end] : members_.activeRentals(requestingMember))
    if (auto film = filmNamed(slug))
      all.push_back(object({{"film_slug", text(slug)},
                            {"film_title", text(film->titles[question.language()])},
                            {"film_thumbnail", text(address("pictures/" + slug + "/480x270.jpg"))},
                            {"film_jacket", text(address("pictures/" + slug + "/440x600.jpg"))},
                            {"expiration_date", text(dateText(end))}}));
  question.answer(object({{"data", list(all)}}));
}

void Catalogue::subscribe(Question& question) {
  auto form = parametersOf(question.exchange.request.body);
  // An address only needs to contain an @. A bad form still gets a normal answer, and its status
  // of -2 instead of 1 tells the application.
  bool isValid = form["email"].find('@') != std::string::npos && form["api_key"] == apiKey;
  question.answer(object({{"status", isValid ? "1" : "-2"}}));
}
void Catalogue::acceptEvent(Question& question) { question.answer(object({{"status", "1"}})); }

// ---- pictures, streams, captions

std::string Catalogue::cached(const std::string& path, const std::function<std::string()>& make) {
  {
    std::lock_guard guard(lock_);
    // Returns a copy, which stays valid after the lock is released.
    if (auto found = cache_.find(path); found != cache_.end()) return found->second;
  }
  auto created = make();  // without the lock, so that other requests needn't wait
  std::lock_guard guard(lock_);
  // Two requests for the same path may both get here. emplace() keeps the entry that was stored
  // first and drops the later one, so both return the same data.
  return cache_.emplace(path, std::move(created)).first->second;
}

void Catalogue::picture(Question& question) {
  auto film = filmNamed(question.names[0]);
  int width = 0, height = 0;
  // The name must begin like 480x270, with both sides from 1 to 4096. The upper limit keeps a
  // request from asking for a huge image, which would also stay in the cache.
  if (!film || sscanf(question.names[1].c_str(), "%dx%d.jpg", &width, &height) != 2 || width < 1 || height < 1 ||
      width > 4096 || height > 4096)
    return question.refuse(404, "There is no such picture.");
  auto picture = cached(question.exchange.request.path, [&] { return pictureOf(*film, width, height); });
  question.exchange.answer(200, picture, "Content-Type: image/jpeg\r\nCache-Control: max-age=86400\r\n");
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
  auto& name = question.names[1];
  if (!film || !hasStream(*film)) return question.refuse(404, "There is no such film.");
  // These are the names that filmJSON() puts into its URLs, so both lists must change together.
  for (auto quality : {"360p", "480p", "720p", "trailer"})
    if (name == quality + std::string(".mp4")) {
      auto stream = cached(question.exchange.request.path, [&] { return streamOf(*film, quality); });
      return question.exchange.answerPart(stream, "Content-Type: video/mp4\r\n");
    }
  question.refuse(404, "There is no such quality.");
}
void Catalogue::captions(Question& question) {
  auto film = filmNamed(question.names[0]);
  if (!film || !hasCaptions(*film)) return question.refuse(404, "There are no such captions.");
  question.exchange.answer(200, captionsOf(*film, languageNamed(question.names[1])),
                           "Content-Type: text/xml; charset=utf-8\r\n");
}

// ---- setup

const Certificate& Catalogue::signer() {
  // Created on first use and then shared by all catalogues in the process, so an application that
  // accepts this authority accepts each of them.
  static const auto authority = Certificate::authority("Films on this machine");
  return authority;
}
Catalogue::Catalogue(int namedPort, const std::string& membersFile)
    : namedPort_(namedPort),
      members_(membersFile),
      server_([this](auto& exchange) { answer(exchange); },
              signer().signedFor({"localhost", "www.localhost", "www.fr.localhost"})),
      plainServer_([](auto& exchange) {
        Question question{exchange};
        answerPlainly(question);
      }) {
  static const Password first(password), second(otherPassword);  // static, because hashing is slow
  members_.add(member, first);
  members_.add(otherMember, second);
  // With a members' file, rentals may still be active after a restart, and then no examples are
  // added. The three last 5 minutes, 3 hours and 40 hours, so that lists show ends both near and
  // far.
  if (members_.activeRentals(member).empty()) {
    rent("paper-lanterns", 300);
    rent("the-cartographers-daughter", 3 * 3600);
    rent("concrete-summer", 40 * 3600);
  }
  if (members_.activeRentals(otherMember).empty()) members_.rent(otherMember, "ice-road-lullaby", now() + 20 * 3600);
}

static std::string configurationIn(const std::string& resources) {
  std::stringstream text;
  // If the file can't be read, nothing is inserted and the result is empty, so isNamedBy() returns
  // false.
  text << std::ifstream(resources + "/Info.plist").rdbuf();
  return text.str();
}
bool Catalogue::isNamedBy(const std::string& resources) {
  auto configuration = configurationIn(resources), host = "localhost:" + std::to_string(usualPort);
  auto first = configuration.find(host);
  // The host must occur twice, once for each language. The second search begins one character
  // after the first match, so it can't find the same one again.
  return first != std::string::npos && configuration.find(host, first + 1) != std::string::npos;
}
void Catalogue::writeBundle(const std::string& resources, const std::string& folder) const {
  namespace fs = std::filesystem;
  static const std::string authorityName = "catalogue.pem";
  // The folder must exist and must not contain these names yet, or create_symlink() throws. The
  // two files written below aren't linked, because writing through a link would change the
  // original bundle.
  for (auto& entry : fs::directory_iterator(resources))
    if (entry.path().filename() != "Info.plist" && entry.path().filename() != authorityName)
      fs::create_symlink(fs::absolute(entry.path()), folder / entry.path().filename());
  std::ofstream(folder + "/" + authorityName) << authority();
  auto text = configurationIn(resources);
  for (auto& [usual, actual] : {std::pair("localhost:" + std::to_string(usualPort), host()),
                                std::pair("localhost:" + std::to_string(usualPlainPort), plainHost())})
    for (size_t at = 0; (at = text.find(usual, at)) != text.npos; at += actual.size())
      text.replace(at, usual.size(), actual);
  // With a named port, host() has put that port into the URLs, although the server listens on
  // another one. This entry gives the real port. It goes before the last </dict>, which closes the
  // outermost dictionary.
  if (namedPort_)
    text.insert(text.rfind("</dict>"),
                "<key>QVDCatalogueServer</key><string>localhost:" + std::to_string(server_.port()) + "</string>\n");
  std::ofstream(folder + "/Info.plist") << text;
}
