#include "net/tls_context.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

#include <vector>

namespace zrv {

namespace {

struct BioDeleter {
  void operator()(BIO* bio) const { BIO_free(bio); }
};
struct CertificateDeleter {
  void operator()(X509* certificate) const { X509_free(certificate); }
};
struct KeyDeleter {
  void operator()(EVP_PKEY* key) const { EVP_PKEY_free(key); }
};
using Bio = std::unique_ptr<BIO, BioDeleter>;
using Certificate = std::unique_ptr<X509, CertificateDeleter>;

Bio reader(const std::string& pem) {
  return Bio(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())));
}

std::vector<Certificate> read_certificates(const std::string& pem) {
  std::vector<Certificate> all;
  const Bio bio = reader(pem);
  while (X509* next = PEM_read_bio_X509(bio.get(), nullptr, nullptr, nullptr)) all.emplace_back(next);
  ERR_clear_error();  // the end of the text counts as an error
  return all;
}

// Without it an encrypted key would ask for its password on the terminal.
int no_password(char*, int, int, void*) {
  return -1;
}

TlsContext make_context() {
  TlsContext context(SSL_CTX_new(DTLS_method()));
  SSL_CTX_set_min_proto_version(context.get(), DTLS1_2_VERSION);
  SSL_CTX_set_cipher_list(context.get(), "ECDHE+AESGCM");  // which DTLS_SEAL counts on
  SSL_CTX_set_options(context.get(), SSL_OP_NO_RENEGOTIATION | SSL_OP_NO_TICKET | SSL_OP_NO_QUERY_MTU);
  SSL_CTX_set_session_cache_mode(context.get(), SSL_SESS_CACHE_OFF);
  return context;
}

}  // namespace

void TlsContextDeleter::operator()(ssl_ctx_st* context) const {
  SSL_CTX_free(context);
}

TlsContext make_server_context(const std::string& key, const std::string& certificate_chain) {
  TlsContext context = make_context();
  const auto chain = read_certificates(certificate_chain);
  const std::unique_ptr<EVP_PKEY, KeyDeleter> private_key(
      PEM_read_bio_PrivateKey(reader(key).get(), nullptr, no_password, nullptr));
  bool usable = !chain.empty() && private_key &&
                SSL_CTX_use_certificate(context.get(), chain.front().get()) == 1 &&
                SSL_CTX_use_PrivateKey(context.get(), private_key.get()) == 1;
  for (std::size_t i = 1; usable && i < chain.size(); ++i) {
    usable = SSL_CTX_add1_chain_cert(context.get(), chain[i].get()) == 1;
  }
  ERR_clear_error();
  return usable ? std::move(context) : nullptr;
}

TlsContext make_client_context(const std::string& trust) {
  TlsContext context = make_context();
  SSL_CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
  if (trust.empty()) {
    SSL_CTX_set_default_verify_paths(context.get());
    return context;
  }
  const auto authorities = read_certificates(trust);
  for (const auto& authority : authorities) {
    X509_STORE_add_cert(SSL_CTX_get_cert_store(context.get()), authority.get());
  }
  return authorities.empty() ? nullptr : std::move(context);
}

bool usable_authority(const std::string& certificates) {
  return make_client_context(certificates) != nullptr;
}

}  // namespace zrv
