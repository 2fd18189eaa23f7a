#include "client/offers/debug_ad_network.h"

#include "base/files.h"
#include "base/hash.h"
#include "base/main_loop.h"
#include "client/offers/debug_ads.h"
#include "net/client_config.h"

namespace zrv {
namespace {

constexpr std::int64_t PAUSE_MS = 500;

std::string read_given(const std::string& path) {
  return path.empty() ? "" : read_file(path).value_or("");
}

// Whether the backend has heard of it, whatever it says.
bool understood(int status) {
  return status > 0 && status < 500;
}

}  // namespace

DebugAdNetwork::DebugAdNetwork(MainLoop& loop, DebugAds& ads, const ClientConfig& config)
    : loop_(loop),
      ads_(ads),
      address_(config.api_url),
      authority_(read_given(config.ca_path)),
      key_(read_given(config.test_ads_key_path)),
      polls_(loop.input.connect([this] { http_.poll(); })) {
  if (!key_.empty()) tasks_.run(run());
}

// The custom data consists of letters that an address may hold.
HttpRequest DebugAdNetwork::message(const std::string& custom_data) const {
  return {.url = address_ + "/v1/callbacks/admob?custom_data=" + custom_data +
                 "&signature=" + signature_hex(key_, custom_data),
          .trusted_ca = authority_};
}

Task<> DebugAdNetwork::run() {
  for (;;) {
    const std::vector<std::string> waiting = ads_.waiting();
    if (!waiting.empty()) {
      const HttpResponse answer = co_await http_.send(message(waiting.front()));
      if (understood(answer.status)) ads_.forget(waiting.front());
    }
    co_await loop_.wait_ms(PAUSE_MS);
  }
}

}  // namespace zrv
