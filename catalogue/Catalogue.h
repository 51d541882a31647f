// A film catalogue on this machine. It answers whatever the application asks: films, channels and partners in English
// and French, pictures, streams and captions, a member's sessions and rentals. Where a test wants it, it answers badly.
#pragma once
#include "catalogue/Films.h"
#include "catalogue/HTTPServer.h"
#include "catalogue/Members.h"
#include "catalogue/Question.h"

class Catalogue {
 public:
  // It listens on any ports that are free. Its addresses name the one for https, or another one that always stays the
  // same: then an application that has kept them finds it by its bundle. With a file, members are known the next time.
  explicit Catalogue(int namedPort = 0, const std::string& membersFile = "");
  // Those that the application's configuration names, by https and by http.
  static constexpr int usualPort = 8443, usualPlainPort = 8480;

  // As an application's configuration names it: its addresses begin with https://www.localhost:PORT/ and,
  // for those who read French, https://www.fr.localhost:PORT/
  std::string host() const { return "localhost:" + std::to_string(namedPort_ ? namedPort_ : server_.port()); }
  std::string plainHost() const { return "localhost:" + std::to_string(plainServer_.port()); }  // by http
  std::string address(const std::string& path) const { return "https://www." + host() + "/" + path; }
  HTTPServer& secureServer() { return server_; }
  static const std::string& authority() { return signer().certificate; }  // who signs for every catalogue
  // A folder like this bundle, but configured for this catalogue.
  void writeBundle(const std::string& resources, const std::string& folder) const;
  // Returns true if the bundle's configuration names the usual ports on this machine, in both languages.
  static bool isNamedBy(const std::string& resources);

  static constexpr char apiKey[] = "4B0C1F64-7D2E-4E5B-9A63-0D8F5C21B7AE";
  static constexpr char member[] = "ada@example.org", password[] = "moonrise";
  static constexpr char otherMember[] = "basil@example.org", otherPassword[] = "lighthouse";

  // How many films each list has. More than there are begin again, under other names.
  void setLength(size_t films) { length_ = films; }
  // What the first member has rented, and for how many seconds from now on.
  void rent(const std::string& film, double seconds);

  // Answers the next requests for a path that contains the text, in place of what it would say; 0 stands for all. The
  // last one that was given holds.
  void answerInstead(const std::string& part, HTTPServer::Handler answer, int times = 1);
  std::vector<HTTPRequest> asked(const std::string& part = "");  // so far

 private:
  struct Listed;
  using Answer = void (Catalogue::*)(Question&);

  void answer(HTTPExchange& exchange);
  bool answerBadly(HTTPExchange& exchange);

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
  void note(Question& question);

  void logIn(Question& question);
  void logOut(Question& question);
  void renewToken(Question& question);
  void rentals(Question& question);

  void picture(Question& question);
  void logo(Question& question);
  void stream(Question& question);
  void captions(Question& question);

  std::string described(const Listed& film, int language) const;
  std::string page(const std::vector<Listed>& films, const Question& question) const;
  std::vector<Listed> chosen(const std::function<bool(const Film&)>& fits) const;
  std::string made(const std::string& path, const std::function<std::string()>& make);  // once for each path

  static const Certificate& signer();
  const int namedPort_;
  std::atomic<size_t> length_{films().size()};

  std::mutex lock_;
  struct Instead {
    std::string part;
    HTTPServer::Handler answer;
    int times;
  };
  std::vector<Instead> instead_;
  std::vector<HTTPRequest> asked_;
  std::map<std::string, std::string> made_;
  Members members_;

  HTTPServer server_, plainServer_;  // the last to come, the first to go
};
