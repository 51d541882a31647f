// A certificate and its private key, both as PEM text. An authority signs the certificates of servers.
#pragma once
#include <string>
#include <vector>

struct Certificate {
  std::string certificate, key;

  static Certificate authority(const std::string& name);
  // Returns a certificate for a server with these host names or IP addresses. With 0 days, it has already expired.
  Certificate signedFor(const std::vector<std::string>& hosts, int days = 365) const;
};
