#include "net/session_store.h"

#include <cmath>

#include "base/random.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

constexpr std::string_view FILE_NAME = "session.json";
constexpr std::string_view DISCLOSURE = "measurement_choice_v1";
constexpr std::int64_t SCHEMA_VERSION = 2;
constexpr std::size_t MAX_REFRESH_KEY = 64;
constexpr std::int64_t MAX_HINT_AGE_S = 24 * 60 * 60;
constexpr std::int64_t MAX_HINT_AHEAD_S = 60;

bool empty_or_uuid(std::string_view text) {
  return text.empty() || is_uuid(text);
}

std::optional<GuestBootstrap> parse_bootstrap(const Json& value) {
  if (!has_only_keys(value, {"installation_nonce", "request_key"})) return std::nullopt;
  const auto nonce = read_text(field(value, "installation_nonce"));
  const auto key = read_text(field(value, "request_key"));
  if (!nonce || !key || !is_uuid(*nonce) || !is_uuid(*key)) return std::nullopt;
  return GuestBootstrap{*nonce, *key};
}

bool sound_hint(const NavigationHint& hint, std::int64_t now) {
  return empty_or_uuid(hint.room_id) && empty_or_uuid(hint.allocation_id) && empty_or_uuid(hint.match_id) &&
         (hint.match_id.empty() || !hint.allocation_id.empty()) && hint.saved_at <= now + MAX_HINT_AHEAD_S &&
         hint.saved_at >= now - MAX_HINT_AGE_S;
}

std::optional<NavigationHint> parse_hint(const Json& value, const std::string& player_id, std::int64_t now) {
  if (player_id.empty() || field(value, "player_id") != player_id ||
      !has_only_keys(value,
                     {"player_id", "room_id", "allocation_id", "match_id", "saved_at", "cancel_requested"})) {
    return std::nullopt;
  }
  const auto room = read_text(field(value, "room_id"));
  const auto allocation = read_text(field(value, "allocation_id"));
  const auto match = read_text(field(value, "match_id"));
  const auto saved_at = read_whole(field(value, "saved_at"), 0, std::int64_t{1} << 40);
  const auto cancelled =
      value.contains("cancel_requested") ? read_bool(field(value, "cancel_requested")) : false;
  if (!room || !allocation || !match || !saved_at || !cancelled) return std::nullopt;
  NavigationHint hint{*room, *allocation, *match, *saved_at, *cancelled};
  return sound_hint(hint, now) ? std::optional(hint) : std::nullopt;
}

std::optional<bool> parse_choice(const Json& value, const std::string& player_id) {
  if (player_id.empty() || field(value, "player_id") != player_id ||
      field(value, "disclosure_version") != DISCLOSURE ||
      !has_only_keys(value, {"player_id", "enabled", "disclosure_version"})) {
    return std::nullopt;
  }
  return read_bool(field(value, "enabled"));
}

bool same_place(const NavigationHint& a, const NavigationHint& b) {
  return a.room_id == b.room_id && a.allocation_id == b.allocation_id && a.match_id == b.match_id &&
         a.cancel_requested == b.cancel_requested;
}

std::optional<StoredSession> parse_record(const Json& value, const ZrvContracts& contracts,
                                          std::int64_t now) {
  const auto version = read_whole(field(value, "schema_version"), 1, SCHEMA_VERSION);
  const Json& session = field(value, "session");
  const Json& bootstrap = field(value, "guest_bootstrap");
  const auto refresh_key = value.contains("refresh_request_key")
                               ? read_text(field(value, "refresh_request_key"), 0, MAX_REFRESH_KEY)
                               : std::string();
  if (!version || !refresh_key) return std::nullopt;

  StoredSession record{.refresh_request_key = *refresh_key};
  if (!session.is_null() && !session.is_object()) return std::nullopt;
  if (!session.empty()) {
    if (!contracts.from_value("SessionDto", session)) return std::nullopt;
    record.session = session;
  } else if (*version == 1) {
    return std::nullopt;
  }
  if (!bootstrap.is_null() && !bootstrap.is_object()) return std::nullopt;
  if (!bootstrap.empty()) {
    record.guest_bootstrap = parse_bootstrap(bootstrap);
    if (!record.guest_bootstrap) return std::nullopt;
  }
  record.navigation = parse_hint(field(value, "navigation"), record.player_id(), now);
  record.measurement_choice = parse_choice(field(value, "measurement_choice"), record.player_id());
  return record;
}

Json record_of(const StoredSession& stored, std::string_view origin) {
  Json record{{"schema_version", SCHEMA_VERSION},
              {"origin", origin},
              {"session", stored.session.is_null() ? Json::object() : stored.session},
              {"refresh_request_key", stored.refresh_request_key},
              {"guest_bootstrap", Json::object()},
              {"navigation", Json::object()},
              {"measurement_choice", Json::object()}};
  if (const auto& bootstrap = stored.guest_bootstrap) {
    record["guest_bootstrap"] = {{"installation_nonce", bootstrap->installation_nonce},
                                 {"request_key", bootstrap->request_key}};
  }
  if (const auto& hint = stored.navigation) {
    record["navigation"] = {
        {"player_id", stored.player_id()},      {"room_id", hint->room_id},
        {"allocation_id", hint->allocation_id}, {"match_id", hint->match_id},
        {"saved_at", hint->saved_at},           {"cancel_requested", hint->cancel_requested}};
  }
  if (stored.measurement_choice) {
    record["measurement_choice"] = {{"player_id", stored.player_id()},
                                    {"enabled", *stored.measurement_choice},
                                    {"disclosure_version", DISCLOSURE}};
  }
  return record;
}

}  // namespace

bool FileSessionStorage::save_session(const std::string& text) {
  return files_.write(FILE_NAME, text);
}
std::string FileSessionStorage::load_session() {
  return files_.read(FILE_NAME, ZrvSessionStore::MAX_BYTES).value_or("");
}
void FileSessionStorage::clear_session() {
  files_.remove(FILE_NAME);
}

std::string StoredSession::player_id() const {
  return read_text(field(session, "player_id")).value_or("");
}

std::optional<StoredSession> ZrvSessionStore::load_record(std::string_view origin) const {
  const std::string text = storage_ ? storage_->load_session() : "";
  if (text.empty() || text.size() > MAX_BYTES || !ZrvContracts::no_duplicate_keys(text)) return std::nullopt;
  const std::optional<Json> value = parse_json(text);
  if (!value || !value->is_object() || field(*value, "origin") != origin) return std::nullopt;
  return parse_record(*value, contracts_, static_cast<std::int64_t>(clock_.unix_seconds()));
}

Json ZrvSessionStore::load_session(std::string_view origin) const {
  const auto record = load_record(origin);
  return record ? record->session : Json();
}

std::string ZrvSessionStore::load_refresh_key(std::string_view origin) const {
  const auto record = load_record(origin);
  return record ? record->refresh_request_key : "";
}

bool ZrvSessionStore::load_measurement_choice(std::string_view origin) const {
  const auto record = load_record(origin);
  return record && record->measurement_choice.value_or(false);
}

bool ZrvSessionStore::write(std::string_view origin, const StoredSession& record) {
  const std::string text = to_text(record_of(record, origin));
  return storage_ && text.size() <= MAX_BYTES && storage_->save_session(text);
}

bool ZrvSessionStore::save_session(std::string_view origin, const Json& session,
                                   const std::string& refresh_key) {
  if (origin.empty() || !contracts_.from_value("SessionDto", session)) return false;
  StoredSession record = load_record(origin).value_or(StoredSession());
  const std::string previous = record.player_id();
  record.session = session;
  record.refresh_request_key = refresh_key;
  if (!previous.empty() && previous != record.player_id()) {
    record.navigation.reset();
    record.measurement_choice.reset();
  }
  return write(origin, record);
}

bool ZrvSessionStore::save_navigation(std::string_view origin, NavigationHint hint) {
  std::optional<StoredSession> record = load_record(origin);
  if (!record || record->player_id().empty()) return false;
  hint.saved_at = static_cast<std::int64_t>(clock_.unix_seconds());
  if (!sound_hint(hint, hint.saved_at)) return false;
  // The time stays that of the first save, or a place that was left long ago would never be forgotten.
  if (record->navigation && same_place(*record->navigation, hint)) return true;
  record->navigation = std::move(hint);
  return write(origin, *record);
}

bool ZrvSessionStore::save_measurement_choice(std::string_view origin, bool enabled) {
  std::optional<StoredSession> record = load_record(origin);
  if (!record || record->player_id().empty()) return false;
  record->measurement_choice = enabled;
  return write(origin, *record);
}

std::optional<GuestBootstrap> ZrvSessionStore::prepare_guest(std::string_view origin,
                                                             const std::string& installation_nonce) {
  if (origin.empty()) return std::nullopt;
  StoredSession record = load_record(origin).value_or(StoredSession());
  if (!record.player_id().empty()) return std::nullopt;
  if (record.guest_bootstrap) return record.guest_bootstrap;
  if (!is_uuid(installation_nonce)) return std::nullopt;
  record.guest_bootstrap = GuestBootstrap{installation_nonce, make_uuid()};
  record.refresh_request_key.clear();
  return write(origin, record) ? record.guest_bootstrap : std::nullopt;
}

void ZrvSessionStore::clear() {
  if (storage_) storage_->clear_session();
}

}  // namespace zrv
