// Who may log in, and what each of them has rented. No password and no token is kept as it was typed or given out.
// Safe on every thread, and beside other catalogues that keep their members in the same file.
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

  // With a file, they are still known the next time.
  explicit Members(std::string file = "") : file_(std::move(file)) {}

  // A member is known by an e-mail address, in small or large letters. False where there is one already.
  bool add(const std::string& address, const Password& password);

  // Answers a token by which the member is known from then on; an empty one for nobody.
  std::string logIn(const std::string& address, const std::string& password);
  std::string renew(const std::string& token);  // a further one, which ends with the first
  void logOut(const std::string& token);
  std::string memberWith(const std::string& token) const;  // the address; empty for nobody

  void rent(const std::string& member, const std::string& film, double end);  // or changes when that ends
  std::vector<Rental> rentals(const std::string& member) const;               // all there ever were, in their order
  std::vector<Rental> activeRentals(const std::string& member) const;         // by the names of the films
  bool hasRented(const std::string& member, const std::string& film) const;   // and may still watch it

 private:
  struct Member {
    Password password;
    std::vector<Rental> rentals;
  };
  struct Session {
    std::string member, name;
    double end;  // once there is a newer token
  };
  class Turn;
  void begin(const std::string& token, Session session);  // by the hash of the token
  void change(std::function<void()> made);
  void read() const;
  bool write() const;  // false where it isn't possible just now

  const std::string file_;
  std::vector<std::function<void()>> unkept_;  // changes that the file lacks: made anew on what it holds by then
  mutable std::mutex lock_;
  mutable std::map<std::string, Member> members_;    // by their addresses
  mutable std::map<std::string, Session> sessions_;  // by the hashes of their tokens
};
