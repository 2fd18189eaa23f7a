#include "client/offers/consent_state.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "base/json.h"
#include "sim/wire/contracts.h"

namespace zrv {
namespace {

constexpr std::size_t MAX_PAYLOAD = 4096;  // bytes
constexpr std::size_t MAX_ERROR = 256;

bool is_control(char c) {
  const auto byte = static_cast<unsigned char>(c);
  return byte < 32 || byte == 127;
}

std::optional<ConsentSnapshot> parse_consent(const std::string& payload) {
  if (payload.size() > MAX_PAYLOAD || !ZrvContracts::no_duplicate_keys(payload)) return std::nullopt;
  const auto record = parse_json(payload);
  if (!record || !record->is_object()) return std::nullopt;
  const auto plain = [](const Json& value) { return value.is_boolean() || value.is_string(); };
  if (!std::ranges::all_of(*record, plain)) return std::nullopt;
  const auto ads = read_bool(field(*record, "can_request_ads"));
  const auto options = read_bool(field(*record, "privacy_options_required"));
  const auto analytics = read_bool(field(*record, "analytics_allowed"));
  auto error = read_text(field(*record, "error_code"), 0, MAX_ERROR);
  if (!ads || !options || !analytics || !error || std::ranges::any_of(*error, is_control))
    return std::nullopt;
  return ConsentSnapshot{.can_request_ads = *ads && error->empty(),
                         .privacy_options_required = *options,
                         .analytics_allowed = *analytics,
                         .error_code = std::move(*error)};
}

}  // namespace

bool ZrvConsentState::begin_refresh() {
  return !std::exchange(stored_.refresh_in_flight, true);
}

bool ZrvConsentState::apply_native(const std::string& payload) {
  stored_ = parse_consent(payload).value_or(ConsentSnapshot{.error_code = "invalid_payload"});
  return stored_.error_code.empty();
}

ConsentSnapshot ZrvConsentState::snapshot() const {
  ConsentSnapshot shown = stored_;
  shown.can_request_ads = shown.can_request_ads && !shown.refresh_in_flight;
  return shown;
}

}  // namespace zrv
