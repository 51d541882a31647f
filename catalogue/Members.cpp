#include "catalogue/Members.h"

#include <fcntl.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <optional>
#include <sstream>
#include <stdexcept>

#include "catalogue/Letters.h"

namespace fs = std::filesystem;

static double now() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
static double aMonthFromNow() { return now() + 30 * 24 * 3600; }

// ---- passwords and tokens

static uint8_t* bytesOf(std::string& text) { return reinterpret_cast<uint8_t*>(text.data()); }
static std::string hex(const std::string& bytes) {
  static constexpr char digits[] = "0123456789abcdef";
  std::string result;
  for (auto byte : bytes) (result += digits[uint8_t(byte) >> 4]) += digits[byte & 15];
  return result;
}
static std::string randomHex(size_t length) {
  std::string bytes(length, 0);
  if (RAND_bytes(bytesOf(bytes), int(length)) != 1) throw std::runtime_error("no random numbers are available");
  return hex(bytes);
}
static std::string hashOf(const std::string& token) {  // a fast hash is enough, because tokens are long and random
  std::string hash(32, 0);
  EVP_Digest(token.data(), token.size(), bytesOf(hash), nullptr, EVP_sha256(), nullptr);
  return hex(hash);
}
static std::string slowHashOf(const std::string& password, const std::string& salt) {
  std::string hash(32, 0);
  auto bytes = reinterpret_cast<const uint8_t*>(salt.data());
  if (EVP_PBE_scrypt(password.data(), password.size(), bytes, salt.size(), 1 << 14, 8, 1, 0, bytesOf(hash), 32) != 1)
    throw std::runtime_error("the password can't be hashed");
  return hex(hash);
}

Password::Password(const std::string& text) : salt(randomHex(16)), hash(slowHashOf(text, salt)) {}
bool Password::is(const std::string& text) const {
  auto other = slowHashOf(text, salt);
  return other.size() == hash.size() && CRYPTO_memcmp(other.data(), hash.data(), hash.size()) == 0;
}

// ---- members and sessions

// Locks the members and reads what other catalogues have written to their file. For a change, it also locks the file's
// folder, so that no other catalogue writes at the same time.
class Members::Access {
 public:
  enum Purpose { Read, Change };
  Access(const Members& members, Purpose purpose) : guard_(members.lock_) {
    if (members.file_.empty()) return;
    if (purpose == Change) {
      std::error_code fault;  // ignored, because writing the file will fail as well
      auto folder = fs::path(members.file_).parent_path();
      fs::create_directories(folder, fault);
      folder_ = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
      flock(folder_, LOCK_EX);
    }
    members.read();
  }
  ~Access() {
    if (folder_ >= 0) close(folder_);
  }

 private:
  std::lock_guard<std::mutex> guard_;
  int folder_ = -1;
};

bool Members::add(const std::string& address, const Password& password) {
  Access access(*this, Access::Change);
  auto name = inSmallLetters(address);
  if (members_.count(name)) return false;
  change([=, this] { members_.try_emplace(name, Member{password, {}}); });
  return true;
}

// Adds a token to its session, and deletes the session's expired ones. Tokens expire only here, so the newest one stays
// valid even if the member comes back after months.
void Members::addSession(const std::string& token, Session session) {
  std::erase_if(sessions_, [&](auto& known) { return known.second.name == session.name && known.second.end < now(); });
  sessions_.emplace(token, std::move(session));
}
std::string Members::logIn(const std::string& address, const std::string& password) {
  auto name = inSmallLetters(address);
  auto known = [&] {
    Access access(*this, Access::Read);
    auto found = members_.find(name);
    return found == members_.end() ? std::nullopt : std::optional(found->second.password);
  }();
  if (!known || !known->is(password)) return "";  // slow, so the members aren't locked meanwhile
  Access access(*this, Access::Change);
  auto token = randomHex(32);
  change([=, this, hash = hashOf(token), session = Session{name, randomHex(16), aMonthFromNow()}] {
    addSession(hash, session);
  });
  return token;
}
std::string Members::renew(const std::string& token) {
  Access access(*this, Access::Change);
  if (!sessions_.count(hashOf(token))) return "";
  auto next = randomHex(32);
  change([this, formerHash = hashOf(token), hash = hashOf(next), end = aMonthFromNow()] {
    auto found = sessions_.find(formerHash);
    if (found == sessions_.end()) return;
    found->second.end = end;  // still valid, in case the client misses this response and tries again
    addSession(hash, found->second);
  });
  return next;
}
void Members::logOut(const std::string& token) {
  Access access(*this, Access::Change);
  auto found = sessions_.find(hashOf(token));
  if (found == sessions_.end()) return;
  change([this, ended = found->second.name] {
    std::erase_if(sessions_, [&](auto& session) { return session.second.name == ended; });
  });
}
std::string Members::memberWith(const std::string& token) const {
  Access access(*this, Access::Read);
  auto found = sessions_.find(hashOf(token));
  return found == sessions_.end() ? "" : found->second.member;
}

// ---- rentals

void Members::rent(const std::string& member, const std::string& film, double end) {
  Access access(*this, Access::Change);
  change([=, this] {
    auto found = members_.find(member);
    if (found == members_.end()) return;
    auto& rentals = found->second.rentals;
    auto isActive = [&](auto& rental) { return rental.film == film && rental.end > now(); };
    auto active = std::find_if(rentals.begin(), rentals.end(), isActive);
    if (active == rentals.end())
      rentals.push_back({film, end});
    else
      active->end = end;
  });
}
std::vector<Members::Rental> Members::rentals(const std::string& member) const {
  Access access(*this, Access::Read);
  auto found = members_.find(member);
  return found == members_.end() ? std::vector<Rental>() : found->second.rentals;
}
std::vector<Members::Rental> Members::activeRentals(const std::string& member) const {
  auto active = rentals(member);
  std::erase_if(active, [](auto& rental) { return rental.end <= now(); });
  std::sort(active.begin(), active.end(), [](auto& a, auto& b) { return a.film < b.film; });
  return active;
}
bool Members::hasRented(const std::string& member, const std::string& film) const {
  auto active = activeRentals(member);
  return std::any_of(active.begin(), active.end(), [&](auto& rental) { return rental.film == film; });
}

// ---- the file: a line for each member, rental and session, with spaces between the values

void Members::change(std::function<void()> apply) {
  apply();
  if (file_.empty()) return;
  unsavedChanges_.push_back(std::move(apply));
  if (write()) return unsavedChanges_.clear();
  if (unsavedChanges_.size() == 1)
    fprintf(stderr, "The members can't be saved in %s. Each change tries again.\n", file_.c_str());
}
void Members::read() const {
  std::ifstream file(file_);
  if (!file) return;
  members_.clear();
  sessions_.clear();
  for (std::string line; std::getline(file, line);) {
    std::istringstream words(line);
    std::string kind, member, first, second;
    double end = 0;
    words >> kind >> member >> first;
    if (kind == "member" && words >> second)
      members_.try_emplace(member, Member{Password(first, second), {}});
    else if (auto known = members_.find(member); known == members_.end())
      continue;
    else if (kind == "rental" && words >> end)
      known->second.rentals.push_back({first, end});
    else if (kind == "session" && words >> second >> end)
      sessions_.emplace(first, Session{member, second, end});
  }
  for (auto& change : unsavedChanges_) change();
}
bool Members::write() const {
  std::ostringstream lines;
  lines.precision(12);
  for (auto& [address, member] : members_) {
    lines << "member " << address << ' ' << member.password.salt << ' ' << member.password.hash << '\n';
    for (auto& rental : member.rentals)
      lines << "rental " << address << ' ' << rental.film << ' ' << rental.end << '\n';
  }
  for (auto& [token, session] : sessions_)
    lines << "session " << session.member << ' ' << token << ' ' << session.name << ' ' << session.end << '\n';

  std::error_code fault;
  auto temporaryFile = file_ + ".new";
  std::ofstream file(temporaryFile);
  fs::permissions(temporaryFile, fs::perms::owner_read | fs::perms::owner_write, fault);  // only this user may read it
  file << lines.str();
  file.close();
  if (file) fs::rename(temporaryFile, file_, fault);
  return file && !fault;
}
