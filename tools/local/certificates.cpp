#include "tools/local/certificates.h"

#include <openssl/ec.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>

#include <memory>

namespace zrv {

namespace {

template <auto release>
struct Releaser {
  template <class T>
  void operator()(T* object) const {
    release(object);
  }
};
using Key = std::unique_ptr<EVP_PKEY, Releaser<EVP_PKEY_free>>;
using X509Owner = std::unique_ptr<X509, Releaser<X509_free>>;
using BioOwner = std::unique_ptr<BIO, Releaser<BIO_free_all>>;

constexpr long DAY_SECONDS = 24 * 60 * 60;

std::string text_of(BIO* bio) {
  char* data = nullptr;
  const long size = BIO_get_mem_data(bio, &data);
  return {data, static_cast<std::size_t>(size)};
}

void add_extension(X509* certificate, X509* issuer, int id, const std::string& value) {
  X509V3_CTX context;
  X509V3_set_ctx(&context, issuer, certificate, nullptr, nullptr, 0);
  const std::unique_ptr<X509_EXTENSION, Releaser<X509_EXTENSION_free>> extension(
      X509V3_EXT_conf_nid(nullptr, &context, id, value.c_str()));
  X509_add_ext(certificate, extension.get(), -1);
}

X509Owner begin_certificate(EVP_PKEY* key, const std::string& name, int first_day = -1) {
  X509Owner certificate(X509_new());
  X509_set_version(certificate.get(), 2);
  long serial = 0;
  RAND_bytes(reinterpret_cast<unsigned char*>(&serial), 4);
  ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), serial);
  X509_gmtime_adj(X509_getm_notBefore(certificate.get()), first_day * DAY_SECONDS);
  X509_gmtime_adj(X509_getm_notAfter(certificate.get()), (first_day + 31) * DAY_SECONDS);
  X509_set_pubkey(certificate.get(), key);
  X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate.get()), "CN", MBSTRING_UTF8,
                             reinterpret_cast<const unsigned char*>(name.c_str()), -1, -1, 0);
  return certificate;
}

Certificate finish(X509* certificate, EVP_PKEY* key, EVP_PKEY* signer) {
  X509_sign(certificate, signer, EVP_sha256());
  const BioOwner key_text(BIO_new(BIO_s_mem()));
  const BioOwner certificate_text(BIO_new(BIO_s_mem()));
  PEM_write_bio_PrivateKey(key_text.get(), key, nullptr, nullptr, 0, nullptr, nullptr);
  PEM_write_bio_X509(certificate_text.get(), certificate);
  return {text_of(key_text.get()), text_of(certificate_text.get())};
}

}  // namespace

Certificate make_authority(const std::string& name) {
  const Key key(EVP_EC_gen("P-256"));
  const X509Owner certificate = begin_certificate(key.get(), name);
  X509_set_issuer_name(certificate.get(), X509_get_subject_name(certificate.get()));
  add_extension(certificate.get(), certificate.get(), NID_basic_constraints, "critical,CA:TRUE");
  add_extension(certificate.get(), certificate.get(), NID_key_usage, "critical,keyCertSign");
  return finish(certificate.get(), key.get(), key.get());
}

Certificate issue_certificate(const Certificate& authority, const std::string& names, int first_day) {
  const BioOwner key_text(BIO_new_mem_buf(authority.key.data(), static_cast<int>(authority.key.size())));
  const BioOwner certificate_text(
      BIO_new_mem_buf(authority.certificate.data(), static_cast<int>(authority.certificate.size())));
  const Key signer(PEM_read_bio_PrivateKey(key_text.get(), nullptr, nullptr, nullptr));
  const X509Owner issuer(PEM_read_bio_X509(certificate_text.get(), nullptr, nullptr, nullptr));

  const Key key(EVP_EC_gen("P-256"));
  const X509Owner certificate = begin_certificate(key.get(), "zorvane server", first_day);
  X509_set_issuer_name(certificate.get(), X509_get_subject_name(issuer.get()));
  add_extension(certificate.get(), issuer.get(), NID_basic_constraints, "critical,CA:FALSE");
  add_extension(certificate.get(), issuer.get(), NID_subject_alt_name, names);
  return finish(certificate.get(), key.get(), signer.get());
}

}  // namespace zrv
