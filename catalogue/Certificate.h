// A certificate with its key, both as PEM text. An authority signs those that servers show.
#pragma once
#include <string>
#include <vector>

struct Certificate {
  std::string certificate, key;

  static Certificate authority(const std::string& name);
  // For a server that is reached under these names or addresses.
  Certificate signedFor(const std::vector<std::string>& hosts, int days = 365) const;  // none left: it has expired
};
