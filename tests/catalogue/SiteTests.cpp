#include <gtest/gtest.h>

#include "catalogue/Site.h"
#include "tests/catalogue/Talk.h"

namespace {

constexpr char host[] = "www.localhost";

// Runs the site on a server of its own, and checks what a browser receives from each page.
class Site : public testing::Test {
 protected:
  Site() {
    static const Password password("moonrise"), other("lighthouse");
    members.add("ada@example.org", password);
    members.add("basil@example.org", other);
  }

  std::string ask(const std::string& method, const std::string& address, const std::string& headers = "",
                  const std::string& form = "") {
    auto length = form.empty() ? "" : "Content-Length: " + std::to_string(form.size()) + "\r\n";
    return talk(server,
                method + " /" + address + " HTTP/1.1\r\nHost: " + site + "\r\n" + headers + length + "\r\n" + form);
  }
  std::string get(const std::string& address, const std::string& headers = "") { return ask("GET", address, headers); }
  static std::string header(const std::string& answer, const std::string& name) {
    auto begin = answer.find("\r\n" + name + ": ");
    if (begin == answer.npos) return "";
    begin += name.size() + 4;
    return answer.substr(begin, answer.find("\r\n", begin) - begin);
  }
  static int status(const std::string& answer) { return answer.size() > 12 ? std::stoi(answer.substr(9, 3)) : 0; }

  std::string token() { return "UUID_USER: " + members.logIn("ada@example.org", "moonrise") + "\r\n"; }
  std::string cookie() { return cookie(token()); }
  std::string cookie(const std::string& token) {  // the cookie of the member who enters with this token
    auto given = header(get("sessions/mobile-entry/?next=/film/x", token), "Set-Cookie");
    return "Cookie: a=b; " + given.substr(0, given.find(';')) + "\r\n";
  }

  std::string site = host;
  Members members;
  HTTPServer server{[this](auto& exchange) {
    Question question{exchange};
    if (!answerWithPage(question, members)) answerPlainly(question);
  }};
};

TEST_F(Site, RentsAFilmToWhoeverHasLoggedIn) {
  auto film = "film/paper-lanterns";
  auto entry = get("sessions/mobile-entry/?next=https://www.localhost/film/paper-lanterns&from=zuvode://", token());
  EXPECT_EQ(status(entry), 302);
  EXPECT_EQ(header(entry, "Location"), "/film/paper-lanterns?from=zuvode%3A%2F%2F");
  auto given = header(entry, "Set-Cookie");
  for (auto part : {"; Secure", "; HttpOnly", "; SameSite=Lax"}) EXPECT_NE(given.find(part), given.npos) << given;

  auto member = cookie();
  auto page = get("film/paper-lanterns?from=zuvode://", member);
  EXPECT_EQ(status(page), 200);
  EXPECT_NE(page.find("Rent for 48 hours"), page.npos);
  EXPECT_TRUE(members.rentals("ada@example.org").empty()) << "looking at it is free";
  EXPECT_EQ(status(get("film/paper-lanterns/rent", member)), 404);
  auto another = get("film/the-cartographers-daughter", member);
  EXPECT_NE(another.find(" · 1 h 48 min<"), another.npos) << "as the application says it";

  for (int taps = 0; taps < 2; ++taps) {
    auto rented = ask("POST", "film/paper-lanterns/rent", member, "from=zuvode%3A%2F%2F");
    EXPECT_EQ(status(rented), 303);
    EXPECT_EQ(header(rented, "Location"), "zuvode://");
  }
  EXPECT_EQ(members.rentals("ada@example.org").size(), 1u);
  EXPECT_TRUE(members.rentals("basil@example.org").empty());
  auto again = get(film + std::string("?from=zuvode://"), member);
  EXPECT_EQ(status(again), 302);
  EXPECT_EQ(header(again, "Location"), "zuvode://");
  auto receipts = get("transaction/subscriptions/order_history", token());
  EXPECT_NE(receipts.find("Paper Lanterns"), receipts.npos);
}

TEST_F(Site, WritesDatesInTheLanguageOfThePage) {
  constexpr double newYear = 1798814100, day = 24 * 3600;  // 2027-01-01 at 14:35
  members.rent("ada@example.org", "paper-lanterns", newYear);
  members.rent("ada@example.org", "moth-season", newYear + day);
  auto shows = [](const std::string& page, const std::string& date) { return page.find(date) != page.npos; };
  auto english = get("transaction/subscriptions/order_history", token());
  EXPECT_TRUE(shows(english, " 1 January 2027, 14:35") && shows(english, " 2 January 2027, 14:35")) << english;
  site = "www.fr.localhost";
  auto french = get("transaction/abonnements/historique", token());
  EXPECT_TRUE(shows(french, " 1er janvier 2027, 14 h 35") && shows(french, " 2 janvier 2027, 14 h 35")) << french;
}

TEST_F(Site, KnowsNobodyWithoutASession) {
  auto ongoing = cookie();
  auto token = members.logIn("ada@example.org", "moonrise"), header = "UUID_USER: " + token + "\r\n";
  auto given = cookie(header);
  members.logOut(token);  // this also ends the session of its cookie
  for (auto& who :
       {std::string(), std::string("UUID_USER: x\r\n"), std::string("Cookie: __Host-member=\r\n"), header, given}) {
    EXPECT_EQ(status(get("sessions/mobile-entry/?next=/film/paper-lanterns", who)), 401) << who;
    EXPECT_EQ(status(get("film/paper-lanterns", who)), 401) << who;
    EXPECT_EQ(status(get("transaction/subscriptions/order_history", who)), 401) << who;
    EXPECT_EQ(status(ask("POST", "film/paper-lanterns/rent", who, "from=/")), 401) << who;
  }
  EXPECT_EQ(status(get("film/paper-lanterns", ongoing)), 200) << "another session goes on";
  auto elsewhere = ongoing + "Origin: https://www.example.org\r\n";
  EXPECT_EQ(status(ask("POST", "film/paper-lanterns/rent", elsewhere, "from=/")), 403);
  EXPECT_TRUE(members.rentals("ada@example.org").empty());
}

TEST_F(Site, LeadsNowhereElse) {
  const std::pair<const char*, const char*> cases[] = {
      {"https://www.localhost/film/a%20b", "/film/a%20b"},
      {"/film/x", "/film/x"},
      {"zuvode://done", "zuvode://done"},
      {"", "zuvode://"},
      {"https://example.org/", "zuvode://"},
      {"https://www.localhost.example.org/", "zuvode://"},
      {"https://www.localhost@example.org/", "zuvode://"},
      {"https://www.localhost//example.org", "zuvode://"},
      {"//example.org", "zuvode://"},
      {"/%5Cexample.org", "/%5Cexample.org"},
      {"javascript:alert(1)", "zuvode://"},
      {"Zuvode://", "zuvode://"},
      {"/x%0D%0ASet-Cookie: a=b", "/x%0D%0ASet-Cookie:%20a=b"},
  };
  auto member = cookie();
  for (auto& [asked, led] : cases) {
    std::string part;
    for (char c : std::string(asked)) part += c == ' ' ? "%20" : std::string(1, c);
    EXPECT_EQ(header(get("sessions/mobile-entry/?next=" + part, token()), "Location"), led) << asked;
    EXPECT_EQ(header(get("film/moth-season?from=" + part, member), "Location"), led)
        << asked << ", and the film is free";
    EXPECT_EQ(header(ask("POST", "film/moth-season/rent", member, "from=" + part), "Location"), led) << asked;
  }
}

TEST_F(Site, RegistersMembersAndSaysWhatIsWrong) {
  const std::tuple<const char*, const char*, const char*> wrong[] = {
      {"", "long enough", "no e-mail address"},
      {"ada", "long enough", "no e-mail address"},
      {"new%20one@example.org", "long enough", "no e-mail address"},
      {"new@example.org", "short", "8 characters"},
      {"ADA@example.org", "long enough", "already"},
  };
  auto send = [&](const std::string& address, const std::string& password) {
    return ask("POST", "member/register/", "", "email=" + address + "&password=" + password);
  };
  for (auto& [address, password, reason] : wrong) {
    auto page = send(address, password);
    EXPECT_EQ(status(page), 400) << address;
    EXPECT_NE(page.find(reason), page.npos) << address;
  }
  auto page = send("%22%3E%3Cscript%3E@x", "short");
  EXPECT_EQ(page.find("<script>"), page.npos);
  EXPECT_NE(page.find("&quot;&gt;&lt;script&gt;@x"), page.npos) << "it is there to be mended";

  for (int taps = 0; taps < 2; ++taps) {
    auto done = send("new@example.org", "long+enough");
    EXPECT_EQ(status(done), 200);
    EXPECT_NE(done.find("new@example.org"), done.npos);
    EXPECT_NE(done.find("href=\"zuvode://\""), done.npos);
  }
  EXPECT_NE(members.logIn("New@example.org", "long enough"), "");
  EXPECT_EQ(members.logIn("new@example.org", "long+enough"), "");
}

// The browser would report mistakes in its own language, so the site checks the addresses itself.
TEST_F(Site, ChecksEachAddressItself) {
  for (auto form : {"member/register/", "member/reset-password/", "unsubscribe/"}) {
    EXPECT_NE(get(form).find("<form method=\"post\" novalidate>"), std::string::npos) << form;
    auto answer = ask("POST", form, "", "email=ada");
    EXPECT_EQ(status(answer), 400) << form;
    EXPECT_NE(answer.find("This is no e-mail address."), answer.npos) << form;
  }
}

TEST_F(Site, SpeaksTheLanguageOfItsHost) {
  const std::tuple<const char*, const char*, const char*> pages[] = {
      {"member/register/", "membre/enregistrement/", "Devenir membre"},
      {"member/reset-password/", "membre/reinit-mot-de-passe/", "Mot de passe oublié ?"},
      {"transaction/subscriptions/order_history", "transaction/abonnements/historique", "Vos locations"},
      {"unsubscribe/", "desabonnement/", "Infolettre"},
      {"works/letters-from-the-coast", "works/letters-from-the-coast", "Lettres de la côte"},
      {"nothing", "nothing", "Pas par ici"},
  };
  auto member = token();
  for (auto& [inEnglish, inFrench, title] : pages) {
    site = host;
    auto english = get(inEnglish, member);
    site = "www.fr.localhost";
    auto french = get(inFrench, member);
    EXPECT_EQ(status(english), status(french)) << title;
    EXPECT_NE(english.find("<html lang=\"en\">"), english.npos) << title;
    EXPECT_NE(french.find("<h1>" + std::string(title) + "</h1>"), french.npos) << title;
  }
}

}  // namespace
