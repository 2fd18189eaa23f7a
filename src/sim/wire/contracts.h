// The contract with the backend: every record that is sent or received passes through here.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/json.h"
#include "sim/wire/schema.h"

namespace zrv {

class Resources;

// One object for the whole program, made at its start and shared by reference.
class ZrvContracts {
 public:
  // Version of the realtime and the backend protocol.
  static constexpr int PROTOCOL = 1;

  // Reads Content/wire-schema.json and Content/build-identity.json. Without a sound schema, told in
  // the error log, every record is refused and the build has no identity, so it can't go online.
  explicit ZrvContracts(const Resources& resources);

  // The record as the schema orders it: unknown keys dropped, unset fields null, whole numbers
  // without a fraction. Nothing when it is refused. A request refuses unknown keys.
  std::optional<Json> decode(std::string_view record, std::string_view text, bool request = false) const;
  std::optional<Json> from_value(std::string_view record, const Json& value, bool request = false) const;

  // Compact text in schema order; empty when the record is no valid request.
  std::string encode(std::string_view record, const Json& value) const;

  // `type` is "int", "Team[]", "RoomDto?" ...; normalize expects a value that is valid for it.
  bool validate(std::string_view type, const Json& value, bool request) const;
  Json normalize(std::string_view type, const Json& value) const;

  bool has_field(std::string_view record, std::string_view field) const;

  // The hash of the content that both ends of a match must share; empty when this build has none.
  const std::string& build_identity_hash() const { return identity_; }

  // 8-4-4-4-12 hexadecimal digits in either case, not all zero.
  static bool uuid(std::string_view text);
  static bool valid_utc_calendar(const Json& value);
  // False as well when brackets don't balance.
  static bool no_duplicate_keys(std::string_view text);
  static std::size_t utf16_length(std::string_view text);
  static std::size_t unique_string_count(const Json& list);

  // SHA-256 as 64 lower-case hexadecimal digits.
  static std::string hash_bytes(std::string_view bytes);
  static std::string content_hash(const std::map<std::string, std::string>& bytes_by_name);

 private:
  std::optional<WireSchema> schema_;
  std::string identity_;
};

}  // namespace zrv
