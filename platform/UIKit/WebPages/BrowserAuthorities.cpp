#include "platform/UIKit/WebPages/BrowserAuthorities.h"

#include <curl/curl.h>

#include <algorithm>
#include <fstream>
#include <iterator>

#include "platform/Foundation/Web/WebTransfer.h"

using Certificates = std::set<std::string>;

// Adds the certificates in a text, all with the same line breaks, so that copies are recognised.
static void addCertificates(Certificates& certificates, std::string_view text) {
  constexpr std::string_view begin = "-----BEGIN CERTIFICATE-----", end = "-----END CERTIFICATE-----";
  for (size_t at = 0; (at = text.find(begin, at)) != text.npos;) {
    auto last = text.find(end, at += begin.size());
    if (last == text.npos) return;
    std::string lines(begin);
    size_t count = 0;
    for (char c : text.substr(at, last - at)) {
      if (isspace(uint8_t(c))) continue;
      if (count++ % 64 == 0) lines += '\n';
      lines += c;
    }
    certificates.insert(lines + '\n' + std::string(end) + '\n');
  }
}
static void addFile(Certificates& certificates, const std::filesystem::path& path) {
  std::ifstream file(path);
  addCertificates(certificates, std::string(std::istreambuf_iterator<char>(file), {}));
}

// OpenSSL finds the certificates of a folder by names such as "5ad8a5d6.0", and ignores other files.
static bool isHashed(const std::string& name) {
  return name.find('.') == 8 && std::all_of(name.begin(), name.begin() + 8, [](uint8_t c) { return isxdigit(c); });
}
static void addFolder(Certificates& certificates, const std::filesystem::path& folder, bool onlyHashed) {
  std::error_code missing;
  for (std::filesystem::directory_iterator each(folder, missing), end; each != end; each.increment(missing))
    if (!onlyHashed || isHashed(each->path().filename())) addFile(certificates, each->path());
}

BrowserAuthorities BrowserAuthorities::compare(const std::string& certificates, const std::vector<Path>& trusted,
                                               const Path& publicFolder) {
  Certificates trustedOnes, publicOnes;
  addCertificates(trustedOnes, certificates);
  for (auto& path : trusted)
    std::filesystem::is_directory(path) ? addFolder(trustedOnes, path, true) : addFile(trustedOnes, path);
  addFolder(publicOnes, publicFolder, false);
  BrowserAuthorities result;
  auto subtract = [](const Certificates& all, const Certificates& removed, Certificates& rest) {
    std::set_difference(all.begin(), all.end(), removed.begin(), removed.end(), std::inserter(rest, rest.end()));
  };
  subtract(trustedOnes, publicOnes, result.trusted);
  subtract(publicOnes, trustedOnes, result.refused);
  return result;
}

BrowserAuthorities BrowserAuthorities::current() {
  auto certificates = WebTransfer::trustedAuthorities();
  auto libcurl = curl_version_info(CURLVERSION_NOW);
  std::vector<Path> trusted;
  if (libcurl->capath) trusted.push_back(libcurl->capath);
  if (libcurl->cainfo && certificates.empty())
    trusted.push_back(libcurl->cainfo);  // the application's certificates replace this file
  return compare(certificates, trusted, "/usr/share/ca-certificates/mozilla");
}
