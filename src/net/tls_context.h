// What both ends of the realtime connection agree to and whom they trust.
#pragma once

#include <cstddef>
#include <memory>
#include <string>

struct ssl_ctx_st;

namespace zrv {

struct TlsContextDeleter {
  void operator()(ssl_ctx_st* context) const;
};
using TlsContext = std::unique_ptr<ssl_ctx_st, TlsContextDeleter>;

constexpr std::size_t DTLS_SEAL = 24;  // bytes that AES-GCM adds to each encrypted record

// All arguments are PEM texts. Null when one can't be used or key and certificate don't match.
TlsContext make_server_context(const std::string& key, const std::string& certificate_chain);
// Empty `trust`: the platform's roots.
TlsContext make_client_context(const std::string& trust);
bool usable_authority(const std::string& certificates);

}  // namespace zrv
