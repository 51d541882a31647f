// The certificate authorities that the browser must trust, or refuse, so that it accepts the same servers as our own
// requests. It has a built-in list of public authorities, and reads neither the system's files nor our bundle's.
#pragma once
#include <filesystem>
#include <set>
#include <string>
#include <vector>

struct BrowserAuthorities {
  std::set<std::string> trusted;  // authorities that aren't public, such as a company's own (as PEM)
  std::set<std::string> refused;  // public authorities that this machine's administrator has disabled
  bool operator==(const BrowserAuthorities&) const = default;

  static BrowserAuthorities current();
  // Compares the trusted certificates with those of the public authorities. `certificates` holds some of the trusted
  // ones as PEM. `trusted` has the paths of files with others, and of folders in OpenSSL's format. `publicFolder` has
  // the certificates of all public authorities.
  using Path = std::filesystem::path;
  static BrowserAuthorities compare(const std::string& certificates, const std::vector<Path>& trusted,
                                    const Path& publicFolder);
};
