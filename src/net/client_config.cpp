#include "net/client_config.h"

#include "base/files.h"
#include "base/json.h"
#include "base/resources.h"
#include "net/api_client.h"
#include "net/client_edition.h"

namespace zrv {

ClientConfig load_client_config(const Resources& resources, const Features& features) {
  const std::string path = ZrvClientEdition::config_path(features);
  std::optional<std::string> text = resources.read(path);
  if (!text) text = read_file(path);
  const Json record = parse_json(text.value_or("")).value_or(Json());
  ClientConfig config;
  config.api_url = read_text(field(record, "api_url")).value_or("");
  config.ca_path = read_text(field(record, "ca_path")).value_or("");
  config.region = read_text(field(record, "region"), 1).value_or(config.region);
  config.exchange_widget_prefix = read_text(field(record, "exchange_widget_prefix")).value_or("");
  config.avatar_page = read_text(field(record, "avatar_page")).value_or("");
  config.test_only = read_bool(field(record, "test_only")).value_or(false);
  config.test_ads_eligible_audience = read_bool(field(record, "test_ads_eligible_audience")).value_or(false);
  config.test_ads_key_path = read_text(field(record, "test_ads_key_path")).value_or("");
  return config;
}

Result<> apply_client_config(const ClientConfig& config, const Features& features, ZrvApiClient& api,
                             const AuthorityCheck& usable) {
  if (config.test_only && !features.debug) return Failure{"unavailable"};
  if (!api.configure(config.api_url)) return Failure{"unavailable"};
  if (config.ca_path.empty()) return {};
  const std::optional<std::string> authority = read_file(config.ca_path);
  if (!authority || authority->empty() || !usable(*authority)) return Failure{"invalid_response"};
  api.trusted_ca = *authority;
  return {};
}

}  // namespace zrv
