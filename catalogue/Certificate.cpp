#include "catalogue/Certificate.h"

#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>

#include <memory>
#include <stdexcept>

namespace {

template <class T, void (*release)(T*)>
struct Deleter {
  void operator()(T* t) const { release(t); }
};
using Key = std::unique_ptr<EVP_PKEY, Deleter<EVP_PKEY, EVP_PKEY_free>>;
using X509Pointer = std::unique_ptr<X509, Deleter<X509, X509_free>>;
using Memory = std::unique_ptr<BIO, Deleter<BIO, BIO_free_all>>;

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
  if (!extension) throw std::invalid_argument("invalid certificate extension: " + value);
  X509_add_ext(certificate, extension, -1);
  X509_EXTENSION_free(extension);
}

X509Pointer newUnsignedCertificate(const std::string& name, EVP_PKEY* key, int days) {
  constexpr long day = 24 * 3600;
  X509Pointer result(X509_new());
  auto certificate = result.get();
  uint8_t serial[8];
  RAND_bytes(serial, sizeof serial);
  serial[0] &= 0x7F;
  std::unique_ptr<BIGNUM, Deleter<BIGNUM, BN_free>> number(BN_bin2bn(serial, sizeof serial, nullptr));
  BN_to_ASN1_INTEGER(number.get(), X509_get_serialNumber(certificate));
  X509_set_version(certificate, 2);
  X509_gmtime_adj(X509_getm_notBefore(certificate), -2 * day);  // the client's clock may be slow
  X509_gmtime_adj(X509_getm_notAfter(certificate), days > 0 ? days * day : -day);
  X509_set_pubkey(certificate, key);
  X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_UTF8,
                             reinterpret_cast<const uint8_t*>(name.data()), int(name.size()), -1, 0);
  return result;
}

Certificate signedCertificate(X509* certificate, EVP_PKEY* key, EVP_PKEY* signer) {
  X509_sign(certificate, signer, EVP_sha256());
  auto certificateText = memory(), keyText = memory();
  PEM_write_bio_X509(certificateText.get(), certificate);
  PEM_write_bio_PrivateKey(keyText.get(), key, nullptr, nullptr, 0, nullptr, nullptr);
  return {textOf(certificateText), textOf(keyText)};
}

bool isAddress(const std::string& host) {
  return host.find(':') != host.npos || host.find_first_not_of("0123456789.") == host.npos;
}

}  // namespace

Certificate Certificate::authority(const std::string& name) {
  Key key(EVP_EC_gen("P-256"));
  auto newCertificate = newUnsignedCertificate(name, key.get(), 3650);
  X509_set_issuer_name(newCertificate.get(), X509_get_subject_name(newCertificate.get()));
  extend(newCertificate.get(), newCertificate.get(), NID_basic_constraints, "critical,CA:TRUE");
  extend(newCertificate.get(), newCertificate.get(), NID_key_usage, "critical,keyCertSign,cRLSign");
  extend(newCertificate.get(), newCertificate.get(), NID_subject_key_identifier, "hash");
  return signedCertificate(newCertificate.get(), key.get(), key.get());
}

Certificate Certificate::signedFor(const std::vector<std::string>& hosts, int days) const {
  X509Pointer issuer(PEM_read_bio_X509(memory(certificate).get(), nullptr, nullptr, nullptr));
  Key signer(PEM_read_bio_PrivateKey(memory(this->key).get(), nullptr, nullptr, nullptr));
  if (!issuer || !signer) throw std::invalid_argument("the authority's certificate or key can't be read");
  Key key(EVP_EC_gen("P-256"));
  auto newCertificate = newUnsignedCertificate(hosts.front(), key.get(), days);
  X509_set_issuer_name(newCertificate.get(), X509_get_subject_name(issuer.get()));
  std::string names;
  for (auto& host : hosts) names += (names.empty() ? "" : ",") + std::string(isAddress(host) ? "IP:" : "DNS:") + host;
  extend(newCertificate.get(), issuer.get(), NID_subject_alt_name, names);
  extend(newCertificate.get(), issuer.get(), NID_authority_key_identifier, "keyid");
  return signedCertificate(newCertificate.get(), key.get(), signer.get());
}
