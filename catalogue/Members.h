// The members who can log in, and their rentals. Passwords and tokens are stored only as hashes. `Members` can be used
// on any thread, and several catalogues can share one file.
#pragma once
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

struct Password {
  explicit Password(const std::string& text);
  Password(std::string salt, std::string hash) : salt(std::move(salt)), hash(std::move(hash)) {}
  bool is(const std::string& text) const;

  std::string salt, hash;  // in hexadecimal digits
};

class Members {
 public:
  struct Rental {
    std::string film;
    double end;  // in seconds since 1970
  };

  // With a file, members are still known after a restart.
  explicit Members(std::string file = "") : file_(std::move(file)) {}

  // Adds a member, who is identified by an e-mail address in upper or lower case. Returns false if the address is in
  // use.
  bool add(const std::string& address, const Password& password);

  // Returns a token that identifies the member from now on, or an empty string if the address or password is wrong.
  std::string logIn(const std::string& address, const std::string& password);
  std::string renew(const std::string& token);  // returns another token for the same session
  void logOut(const std::string& token);
  std::string memberWith(const std::string& token) const;  // the e-mail address, or empty if the token is invalid

  void rent(const std::string& member, const std::string& film, double end);  // or extends an active rental
  std::vector<Rental> rentals(const std::string& member) const;               // with the expired ones, oldest first
  std::vector<Rental> activeRentals(const std::string& member) const;         // sorted by film
  bool hasRented(const std::string& member, const std::string& film) const;   // false once the rental has expired

 private:
  struct Member {
    Password password;
    std::vector<Rental> rentals;
  };
  struct Session {
    std::string member, name;
    double end;  // when the token expires; checked only when the session gets a newer one
  };
  class Access;
  void addSession(const std::string& token, Session session);  // `token` is the hash of a token
  void change(std::function<void()> apply);
  void read() const;
  bool write() const;  // false if the file can't be written

  const std::string file_;
  std::vector<std::function<void()>> unsavedChanges_;  // changes that couldn't be saved; `read` applies them again
  mutable std::mutex lock_;
  mutable std::map<std::string, Member> members_;    // by e-mail address
  mutable std::map<std::string, Session> sessions_;  // by the hash of their token
};
