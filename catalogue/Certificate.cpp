#include "catalogue/Certificate.h"

#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>

#include <memory>
#include <stdexcept>

namespace {

template <class T, void (*release)(T*)>
struct Released {
  void operator()(T* t) const { release(t); }
};
using Key = std::unique_ptr<EVP_PKEY, Released<EVP_PKEY, EVP_PKEY_free>>;
using Signed = std::unique_ptr<X509, Released<X509, X509_free>>;
using Memory = std::unique_ptr<BIO, Released<BIO, BIO_free_all>>;

Memory memory(const std::string& text = "") {
  return Memory(text.empty() ? BIO_new(BIO_s_mem()) : BIO_new_mem_buf(text.data(), int(text.size())));
}
std::string textOf(const Memory& memory) {
  char* bytes;
  auto length = BIO_get_mem_data(memory.get(), &bytes);
  return {bytes, size_t(length)};
}

void extend(X509* certificate, X509* issuer, int kind, const std::string& value) {
  X509V3_CTX context;
  X509V3_set_ctx(&context, issuer, certificate, nullptr, nullptr, 0);
  auto extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value.c_str());
  if (!extension) throw std::invalid_argument("no certificate can say " + value);
  X509_add_ext(certificate, extension, -1);
  X509_EXTENSION_free(extension);
}

Signed blank(const std::string& name, EVP_PKEY* key, int days) {
  constexpr long day = 24 * 3600;
  Signed result(X509_new());
  auto certificate = result.get();
  uint8_t serial[8];
  RAND_bytes(serial, sizeof serial);
  serial[0] &= 0x7F;
  std::unique_ptr<BIGNUM, Released<BIGNUM, BN_free>> number(BN_bin2bn(serial, sizeof serial, nullptr));
  BN_to_ASN1_INTEGER(number.get(), X509_get_serialNumber(certificate));
  X509_set_version(certificate, 2);
  X509_gmtime_adj(X509_getm_notBefore(certificate), -2 * day);  // the client's clock may be slow
  X509_gmtime_adj(X509_getm_notAfter(certificate), days > 0 ? days * day : -day);
  X509_set_pubkey(certificate, key);
  X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_UTF8,
                             reinterpret_cast<const uint8_t*>(name.data()), int(name.size()), -1, 0);
  return result;
}

Certificate finished(X509* certificate, EVP_PKEY* key, EVP_PKEY* signer) {
  X509_sign(certificate, signer, EVP_sha256());
  auto shown = memory(), secret = memory();
  PEM_write_bio_X509(shown.get(), certificate);
  PEM_write_bio_PrivateKey(secret.get(), key, nullptr, nullptr, 0, nullptr, nullptr);
  return {textOf(shown), textOf(secret)};
}

bool isAddress(const std::string& host) {
  return host.find(':') != host.npos || host.find_first_not_of("0123456789.") == host.npos;
}

}  // namespace

Certificate Certificate::authority(const std::string& name) {
  Key key(EVP_EC_gen("P-256"));
  auto own = blank(name, key.get(), 3650);
  X509_set_issuer_name(own.get(), X509_get_subject_name(own.get()));
  extend(own.get(), own.get(), NID_basic_constraints, "critical,CA:TRUE");
  extend(own.get(), own.get(), NID_key_usage, "critical,keyCertSign,cRLSign");
  extend(own.get(), own.get(), NID_subject_key_identifier, "hash");
  return finished(own.get(), key.get(), key.get());
}

Certificate Certificate::signedFor(const std::vector<std::string>& hosts, int days) const {
  Signed issuer(PEM_read_bio_X509(memory(certificate).get(), nullptr, nullptr, nullptr));
  Key signer(PEM_read_bio_PrivateKey(memory(this->key).get(), nullptr, nullptr, nullptr));
  if (!issuer || !signer) throw std::invalid_argument("the authority's certificate or key can't be read");
  Key key(EVP_EC_gen("P-256"));
  auto own = blank(hosts.front(), key.get(), days);
  X509_set_issuer_name(own.get(), X509_get_subject_name(issuer.get()));
  std::string names;
  for (auto& host : hosts) names += (names.empty() ? "" : ",") + std::string(isAddress(host) ? "IP:" : "DNS:") + host;
  extend(own.get(), issuer.get(), NID_subject_alt_name, names);
  extend(own.get(), issuer.get(), NID_authority_key_identifier, "keyid");
  return finished(own.get(), key.get(), signer.get());
}
