// A film catalogue that runs on this machine. It serves everything that the application requests: films, channels and
// partners in English and French, pictures, streams and captions, the members' sessions and rentals. Tests can replace
// its responses with faulty ones.
#pragma once
#include <atomic>

#include "catalogue/Films.h"
#include "catalogue/HTTPServer.h"
#include "catalogue/Members.h"
#include "catalogue/Question.h"

class Catalogue {
 public:
  // Listens on free ports. With `namedPort`, its URLs contain that port instead of the real one, so URLs that the
  // application has stored stay valid after a restart: the bundle says where the server really listens. With
  // `membersFile`, members are still known after a restart.
  explicit Catalogue(int namedPort = 0, const std::string& membersFile = "");
  // The ports in the application's configuration, for HTTPS and for HTTP.
  static constexpr int usualPort = 8443, usualPlainPort = 8480;

  // The host for the application's configuration. URLs begin with https://www.localhost:PORT/ or, for the French site,
  // with https://www.fr.localhost:PORT/.
  std::string host() const { return "localhost:" + std::to_string(namedPort_ ? namedPort_ : server_.port()); }
  std::string plainHost() const { return "localhost:" + std::to_string(plainServer_.port()); }  // for HTTP
  std::string address(const std::string& path) const { return "https://www." + host() + "/" + path; }
  HTTPServer& secureServer() { return server_; }
  static const std::string& authority() { return signer().certificate; }  // the root certificate of all catalogues
  // Writes a copy of the bundle `resources` that is configured for this catalogue.
  void writeBundle(const std::string& resources, const std::string& folder) const;
  // Returns true if the bundle's configuration names `usualPort` on this machine, for both languages.
  static bool isNamedBy(const std::string& resources);

  static constexpr char apiKey[] = "4B0C1F64-7D2E-4E5B-9A63-0D8F5C21B7AE";
  static constexpr char member[] = "ada@example.org", password[] = "moonrise";
  static constexpr char otherMember[] = "basil@example.org", otherPassword[] = "lighthouse";

  // Sets the length of all lists. If there are too few films, they are repeated with numbered titles.
  void setLength(size_t films) { length_ = films; }
  // Rents a film for the first member, for this many seconds from now.
  void rent(const std::string& film, double seconds);

  // Lets `answer` handle the next `times` requests whose path contains `part`; 0 stands for all requests. If several
  // handlers match a request, the latest one is used.
  void answerInstead(const std::string& part, HTTPServer::Handler answer, int times = 1);
  std::vector<HTTPRequest> asked(const std::string& part = "");  // all requests so far whose path contains `part`

 private:
  struct ListedFilm;
  using Answer = void (Catalogue::*)(Question&);

  void answer(HTTPExchange& exchange);
  bool answerWithReplacement(HTTPExchange& exchange);

  void banner(Question& question);
  void allChannels(Question& question);
  void allPartners(Question& question);
  void channelFilms(Question& question);
  void partner(Question& question);
  void partnerFilms(Question& question);
  void search(Question& question);
  void film(Question& question);
  void relatedFilms(Question& question);
  void subscribe(Question& question);
  void acceptEvent(Question& question);

  void logIn(Question& question);
  void logOut(Question& question);
  void renewToken(Question& question);
  void rentals(Question& question);

  void picture(Question& question);
  void logo(Question& question);
  void stream(Question& question);
  void captions(Question& question);

  std::string filmJSON(const ListedFilm& film, int language) const;
  std::string page(const std::vector<ListedFilm>& films, const Question& question) const;
  std::vector<ListedFilm> matchingFilms(const std::function<bool(const Film&)>& fits) const;
  std::string cached(const std::string& path,
                     const std::function<std::string()>& make);  // returns the cached result of `make` for this path

  static const Certificate& signer();
  const int namedPort_;
  std::atomic<size_t> length_{films().size()};

  std::mutex lock_;
  struct Replacement {
    std::string part;
    HTTPServer::Handler answer;
    int times;
  };
  std::vector<Replacement> replacements_;
  std::vector<HTTPRequest> requests_;
  std::map<std::string, std::string> cache_;
  Members members_;

  HTTPServer server_, plainServer_;  // declared last, so that they stop before the other members are destroyed
};
