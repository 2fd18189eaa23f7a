// The small file that tells the client which backend to use.
#pragma once

#include <functional>
#include <string>

#include "base/features.h"
#include "base/result.h"

namespace zrv {

class Resources;
class ZrvApiClient;

struct ClientConfig {
  std::string api_url;
  std::string ca_path;  // authority of backend and game servers; empty: the platform's roots
  std::string region = "beta";
  // Begins the address of every page that exchanges other coins for Bitcoin; no other page is opened for
  // them. Empty: there is none.
  std::string exchange_widget_prefix;
  std::string avatar_page;  // where players without a photo picker make their look; empty: nowhere
  bool test_only = false;   // for debug builds only
  bool test_ads_eligible_audience = false;
  std::string test_ads_key_path;  // with what the stand-in for the ad network signs
};

// A missing or broken file reads as one without entries.
ClientConfig load_client_config(const Resources& resources, const Features& features);

// Whether connections can be checked against such an authority, a PEM text.
using AuthorityCheck = std::function<bool(const std::string& authority)>;

// Refused with "unavailable" for a backend that this build may not use, and with "invalid_response" for
// an authority that can't be read.
Result<> apply_client_config(const ClientConfig& config, const Features& features, ZrvApiClient& api,
                             const AuthorityCheck& usable);

}  // namespace zrv
