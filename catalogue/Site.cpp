#include "catalogue/Site.h"

#include <QDateTime>
#include <QLocale>
#include <algorithm>

#include "catalogue/Films.h"
#include "catalogue/Page.h"

static constexpr char application[] = "zuvode://";  // this URL closes the page and returns to the application
static constexpr char cookie[] = "__Host-member";

static const char* localized(const Question& question, const char* inEnglish, const char* inFrench) {
  return question.language() == french ? inFrench : inEnglish;
}
static std::string paragraph(std::string_view text) { return "<p>" + html(text) + "</p>\n"; }
static std::string returnLink(const Question& question, const char* inEnglish = "Back to the films",
                              const char* inFrench = "Retour aux films") {
  return std::string("<a class=\"button\" href=\"") + application + "\">" + localized(question, inEnglish, inFrench) +
         "</a>\n";
}
void refuseWithPage(Question& question, int status, const char* english, const char* french) {
  answerWith(question,
             {localized(question, "Not this way", "Pas par ici"),
              paragraph(localized(question, english, french)) + returnLink(question)},
             status);
}

// ---- the member and the next page

static std::string cookieOf(const Question& question) {
  auto all = "; " + question.header("cookie") + ";", name = std::string("; ") + cookie + "=";
  auto begin = all.find(name);
  if (begin == all.npos) return "";
  begin += name.size();
  return all.substr(begin, all.find(';', begin) - begin);
}
static std::string requestingMember(const Question& question, Members& members) {
  auto token = question.header("uuid_user");
  return members.memberWith(token.empty() ? cookieOf(question) : token);
}
static void refuseGuest(Question& question) {
  refuseWithPage(question, 401, "This page is for members. Log in to the application first.",
                 "Cette page est réservée aux membres. Connectez-vous d’abord dans l’application.");
}

// Returns where a URL from a request may redirect to. Only this site and the application are allowed: any other URL is
// replaced with one that returns to the application.
static std::string destination(const Question& question, std::string address) {
  auto site = "https://" + question.header("host");
  if (address.starts_with(site + "/")) address.erase(0, site.size());
  bool isHere = address.starts_with("/") && !address.starts_with("//");
  if (!isHere && !address.starts_with("zuvode:")) return application;
  std::string result;
  for (char c : address)  // the URL was decoded with the request, so it is encoded again
    result += strchr("/:?=&#%", c) && c ? std::string(1, c) : escapedPart({&c, 1});
  return result;
}

// ---- films

static void startMobileSession(Question& question, Members& members) {
  auto token = members.renew(question.header("uuid_user"));
  if (token.empty()) return refuseGuest(question);
  auto next = destination(question, question.parameters["next"]);
  if (auto from = question.parameters["from"]; !from.empty() && next.starts_with("/"))
    next += (next.find('?') == next.npos ? "?from=" : "&from=") + escapedPart(from);
  question.exchange.answer(
      302, "",
      "Location: " + next + "\r\nSet-Cookie: " + cookie + "=" + token + "; Path=/; Secure; HttpOnly; SameSite=Lax\r\n");
}

static std::string pictureOf(const Film& film) { return "/pictures/" + std::string(film.slug) + "/1024x576.jpg"; }
static std::string lengthOf(const Film& film) {
  int hours = film.minutes / 60, minutes = film.minutes % 60;
  return (hours ? std::to_string(hours) + " h " : "") + (minutes ? std::to_string(minutes) + " min" : "");
}
static void showFilm(Question& question, Members& members) {
  auto film = filmNamed(question.names[0]);
  if (!film) return refuseWithPage(question, 404, "There is no such film.", "Ce film n’existe pas.");
  auto member = requestingMember(question, members);
  if (member.empty()) return refuseGuest(question);
  auto from = destination(question, question.parameters["from"]);
  if (isFree(*film) || members.hasRented(member, question.names[0])) return question.exchange.redirect(from);
  auto about = std::string(film->givenName) + " " + std::string(film->familyName) + " · " + std::to_string(film->year) +
               " · " + lengthOf(*film);
  auto path = "/film/" + escapedPart(question.names[0]) + "/rent";
  answerWith(question, {std::string(film->titles[question.language()]),
                        "<p><small>" + html(about) + "</small></p>\n" + paragraph(film->texts[question.language()]) +
                            "<form method=\"post\" action=\"" + path +
                            "\"><input type=\"hidden\" name=\"from\" value=\"" + html(from) + "\"><button>" +
                            localized(question, "Rent for 48 hours", "Louer pour 48 heures") + "</button></form>",
                        pictureOf(*film)});
}
static void rentFilm(Question& question, Members& members) {
  auto film = filmNamed(question.names[0]);
  if (!film) return refuseWithPage(question, 404, "There is no such film.", "Ce film n’existe pas.");
  auto member = requestingMember(question, members);
  if (member.empty()) return refuseGuest(question);
  if (!isFree(*film) && !members.hasRented(member, question.names[0]))
    members.rent(member, question.names[0], double(QDateTime::currentSecsSinceEpoch() + 48 * 3600));
  question.exchange.redirect(destination(question, parametersOf(question.exchange.request.body)["from"]), 303);
}

static void showLetters(Question& question, Members&) {
  static constexpr const char* letters[][2][2] = {
      {{"To whoever finds this first", "The light has gone out again. I row over every night and say it was the wind."},
       {"À qui trouvera ceci en premier",
        "Le phare s’est encore éteint. J’y vais à la rame chaque nuit, et je dis que c’était le vent."}},
      {{"Dear neighbour across the water", "I know that it is you. Your lamp swings when you row, and mine answers."},
       {"Cher voisin de l’autre rive",
        "Je sais que c’est vous. Votre lampe balance quand vous ramez, et la mienne répond."}},
      {{"On the back of a tide table", "No boat tonight. I have lit both lamps, so that the sea doesn’t notice."},
       {"Au dos d’un horaire des marées",
        "Pas de barque ce soir. J’ai allumé les deux lampes, pour que la mer ne remarque rien."}},
  };
  auto featuredPage = filmNamed(question.names[0]);
  if (!featuredPage || !isPage(*featuredPage))
    return refuseWithPage(question, 404, "There is nothing here.", "Il n’y a rien ici.");
  auto content = paragraph(featuredPage->texts[question.language()]);
  for (auto& letter : letters) {
    auto& [heading, rest] = letter[question.language()];
    content += "<details><summary>" + html(heading) + "</summary>" + paragraph(rest) + "</details>\n";
  }
  answerWith(question, {std::string(featuredPage->titles[question.language()]), content, pictureOf(*featuredPage)});
}

static std::string dateText(const Question& question, double date) {
  auto time = QDateTime::fromSecsSinceEpoch(qint64(date));
  if (question.language() != french)
    return QLocale(QLocale::English).toString(time, "d MMMM yyyy, HH:mm").toStdString();
  bool isFirst = time.date().day() == 1;  // "1er janvier", but "2 janvier"
  auto format = isFirst ? "d'er' MMMM yyyy, H 'h' mm" : "d MMMM yyyy, H 'h' mm";
  return QLocale(QLocale::French).toString(time, format).toStdString();
}
static void showReceipts(Question& question, Members& members) {
  auto member = requestingMember(question, members);
  if (member.empty()) return refuseGuest(question);
  auto rentals = members.rentals(member);
  std::string list;
  for (auto rental = rentals.rbegin(); rental != rentals.rend(); ++rental)
    if (auto film = filmNamed(rental->film)) {
      bool isOver = rental->end <= double(QDateTime::currentSecsSinceEpoch());
      list += "<li>" + html(film->titles[question.language()]) + "<small>" +
              localized(question, isOver ? "until " : "rented until ", isOver ? "jusqu’au " : "loué jusqu’au ") +
              dateText(question, rental->end) + "</small></li>\n";
    }
  auto content = "<p><small>" + html(member) + "</small></p>\n";
  content +=
      list.empty()
          ? paragraph(localized(question, "You haven’t rented a film yet.", "Vous n’avez pas encore loué de film."))
          : "<ul>\n" + list + "</ul>\n";
  answerWith(question, {localized(question, "Your rentals", "Vos locations"), content});
}

// ---- accounts

static bool isAddress(const std::string& text) {
  auto at = text.find('@');
  auto isInvalid = [](char c) { return uint8_t(c) <= ' ' || c == 127; };
  return text.size() <= 254 && at != 0 && at < text.size() - 1 && text.find('@', at + 1) == text.npos &&
         std::none_of(text.begin(), text.end(), isInvalid);
}
// Returns what is wrong with the e-mail address in the submitted form, or null if it is valid.
static const char* addressError(const Question& question) {
  return isAddress(parametersOf(question.exchange.request.body)["email"])
             ? nullptr
             : localized(question, "This is no e-mail address.", "Ce n’est pas une adresse courriel.");
}

// Shows a form with an e-mail address and `fields`. `error` says what was wrong with the previous input. The browser's
// own checks are off, because their messages may be in another language than the page.
static void showAddressForm(Question& question, const char* title, const std::string& introduction, const char* button,
                            const std::string& fields = "", const char* error = nullptr) {
  auto address = parametersOf(question.exchange.request.body)["email"];
  auto content = paragraph(introduction) + (error ? "<p class=\"wrong\">" + html(error) + "</p>\n" : "") +
                 "<form method=\"post\" novalidate><label>" +
                 localized(question, "E-mail address", "Adresse courriel") +
                 "<input type=\"email\" name=\"email\" required maxlength=\"254\" autocomplete=\"email\" value=\"" +
                 html(address) + "\"></label>" + fields + "<button>" + button + "</button></form>";
  answerWith(question, {title, content}, error ? 400 : 200);
}

static void showRegistrationForm(Question& question, const char* error = nullptr) {
  auto password = std::string("<label>") + localized(question, "Password", "Mot de passe") +
                  "<input type=\"password\" name=\"password\" required minlength=\"8\" maxlength=\"200\" "
                  "autocomplete=\"new-password\"></label>";
  showAddressForm(question, localized(question, "Become a member", "Devenir membre"),
                  localized(question, "Members rent films and find them again on all their devices.",
                            "Les membres louent des films et les retrouvent sur tous leurs appareils."),
                  localized(question, "Register", "S’inscrire"), password, error);
}
static void showRegistration(Question& question, Members&) { showRegistrationForm(question); }
static bool isPasswordOf(const std::string& address, const std::string& password, Members& members) {
  auto token = members.logIn(address, password);
  members.logOut(token);
  return !token.empty();
}
static void addMember(Question& question, Members& members) {
  auto form = parametersOf(question.exchange.request.body);
  auto &address = form["email"], &password = form["password"];
  if (auto fault = addressError(question)) return showRegistrationForm(question, fault);
  if (password.size() < 8 || password.size() > 200)
    return showRegistrationForm(question, localized(question, "The password needs at least 8 characters.",
                                                    "Le mot de passe doit compter au moins 8 caractères."));
  bool isNew = members.add(address, Password(password));
  if (!isNew && !isPasswordOf(address, password, members))
    return showRegistrationForm(question, localized(question, "Somebody has registered with this address already.",
                                                    "Quelqu’un s’est déjà inscrit avec cette adresse."));
  auto text =
      localized(question, "Welcome! You can now log in as ", "Bienvenue ! Connectez-vous maintenant en tant que ");
  answerWith(question, {localized(question, "You are a member", "Vous êtes membre"),
                        paragraph(text + address + ".") + returnLink(question, "Log in", "Se connecter")});
}

static void showForgottenPasswordForm(Question& question, const char* error = nullptr) {
  showAddressForm(question, localized(question, "Forgot your password?", "Mot de passe oublié ?"),
                  localized(question, "Tell us the address with which you have registered.",
                            "Indiquez l’adresse avec laquelle vous vous êtes inscrit."),
                  localized(question, "Go on", "Continuer"), "", error);
}
static void showForgottenPassword(Question& question, Members&) { showForgottenPasswordForm(question); }
static void answerForgottenPassword(Question& question, Members&) {
  if (auto fault = addressError(question)) return showForgottenPasswordForm(question, fault);
  auto text =
      localized(question,
                "This catalogue runs on your own machine and sends no mail. Register with another address, and you "
                "are back among the films.",
                "Ce catalogue fonctionne sur votre propre machine et n’envoie pas de courriel. Inscrivez-vous avec une "
                "autre adresse pour retrouver les films.");
  auto link = std::string("<a class=\"button\" href=\"") +
              localized(question, "/member/register/", "/membre/enregistrement/") + "\">" +
              localized(question, "Register", "S’inscrire") + "</a>\n";
  answerWith(question, {localized(question, "No mail from here", "Pas de courriel d’ici"),
                        paragraph(text) + link + returnLink(question)});
}

// ---- the addresses of the pages

bool answerWithPage(Question& question, Members& members) {
  static constexpr struct {
    const char *method, *path;
    void (*answer)(Question& question, Members& members);
  } pages[] = {
      {"GET", "sessions/mobile-entry", startMobileSession},
      {"GET", "film/*", showFilm},
      {"POST", "film/*/rent", rentFilm},
      {"GET", "works/*", showLetters},
      {"GET", "transaction/subscriptions/order_history", showReceipts},
      {"GET", "transaction/abonnements/historique", showReceipts},
      {"GET", "member/register", showRegistration},
      {"GET", "membre/enregistrement", showRegistration},
      {"POST", "member/register", addMember},
      {"POST", "membre/enregistrement", addMember},
      {"GET", "member/reset-password", showForgottenPassword},
      {"GET", "membre/reinit-mot-de-passe", showForgottenPassword},
      {"POST", "member/reset-password", answerForgottenPassword},
      {"POST", "membre/reinit-mot-de-passe", answerForgottenPassword},
  };
  for (auto& [method, path, answer] : pages) {
    if (!question.isFor(method, path)) continue;
    auto origin = question.header("origin");  // the site whose page sent the form
    if (question.exchange.request.method == "POST" && !origin.empty() && origin != "https://" + question.header("host"))
      refuseWithPage(question, 403, "This form came from another site.", "Ce formulaire vient d’un autre site.");
    else
      answer(question, members);
    return true;
  }
  return false;
}

void answerPlainly(Question& question) {
  bool isFormRequested = false, isSubmitted = false;
  for (auto path : {"unsubscribe", "desabonnement"}) {
    isFormRequested |= question.isFor("GET", path);
    isSubmitted |= question.isFor("POST", path);
  }
  auto title = localized(question, "Newsletter", "Infolettre");
  auto fault = isSubmitted ? addressError(question) : nullptr;
  if (isSubmitted && !fault)
    answerWith(question, {title, paragraph(localized(question, "Done: nothing more will be sent to this address.",
                                                     "C’est fait : rien ne sera plus envoyé à cette adresse."))});
  else if (isFormRequested || isSubmitted)
    showAddressForm(question, title,
                    localized(question, "Which address shall get no more letters?",
                              "Quelle adresse ne doit plus recevoir l’infolettre ?"),
                    localized(question, "Unsubscribe", "Se désabonner"), "", fault);
  else
    refuseWithPage(question, 404, "There is nothing here.", "Il n’y a rien ici.");
}
