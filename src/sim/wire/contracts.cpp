#include "sim/wire/contracts.h"

#include <algorithm>
#include <set>
#include <vector>

#include "base/hash.h"
#include "base/log.h"
#include "base/random.h"
#include "base/resources.h"
#include "base/utc_time.h"
#include "base/utf8.h"
#include "sim/wire/strict_json.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_TEXT = 4096;  // UTF-16 code units

bool is_digest(std::string_view text) {
  return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

std::string read_identity(const Resources& resources) {
  const auto file = resources.read_json("Content/build-identity.json");
  if (!file || field(*file, "protocol_version") != ZrvContracts::PROTOCOL) return {};
  const auto hash = read_text(field(*file, "content_hash"));
  return hash && is_digest(*hash) ? *hash : std::string();
}

bool valid(const WireType& type, const Json& value, bool request);

bool valid_text(const Json& value) {
  const auto* text = value.get_ptr<const std::string*>();
  return text && !text->empty() && utf16_length(*text) <= MAX_TEXT;
}

bool valid_field(const WireField& field, const Json& value, bool request) {
  if (value.is_null()) return !field.required;
  if (!valid(field.type, value, request)) return false;
  if (field.form == WireField::Form::uuid) return is_uuid(value.get_ref<const std::string&>());
  if (field.form == WireField::Form::digest) return is_digest(value.get_ref<const std::string&>());
  return true;
}

bool valid_record(const WireRecord& record, const Json& value, bool request) {
  if (!value.is_object()) return false;
  for (const auto& item : value.items()) {
    const WireField* known = record.find(item.key());
    if (known ? !valid_field(*known, item.value(), request) : request) return false;
  }
  const bool complete = std::all_of(record.fields.begin(), record.fields.end(), [&](const WireField& f) {
    return !f.required || value.contains(f.name);
  });
  return complete && (!record.rule || record.rule(value));
}

bool valid_list(const WireType& type, const Json& value, bool request) {
  if (!value.is_array()) return false;
  const WireType item = type.item();
  const bool all =
      std::all_of(value.begin(), value.end(), [&](const Json& v) { return valid(item, v, request); });
  return all &&
         (type.kind != WireType::Kind::text || ZrvContracts::unique_string_count(value) == value.size());
}

bool valid(const WireType& type, const Json& value, bool request) {
  if (type.list) return valid_list(type, value, request);
  switch (type.kind) {
    case WireType::Kind::whole:
      return read_whole(value, 0, type.max).has_value();
    case WireType::Kind::flag:
      return value.is_boolean();
    case WireType::Kind::text:
      return valid_text(value);
    case WireType::Kind::date_time:
      return ZrvContracts::valid_utc_calendar(value);
    case WireType::Kind::choice:
      return value.is_string() && std::ranges::count(*type.choices, value.get_ref<const std::string&>()) > 0;
    case WireType::Kind::record:
      return valid_record(*type.record, value, request);
  }
  return false;
}

Json normalized(const WireType& type, const Json& value) {
  if (value.is_null()) return value;
  if (type.list) {
    Json list = Json::array();
    for (const Json& item : value) list.push_back(normalized(type.item(), item));
    return list;
  }
  if (type.kind == WireType::Kind::whole) return read_whole(value, 0, type.max).value_or(0);
  if (type.kind != WireType::Kind::record) return value;
  Json record = Json::object();
  for (const WireField& f : type.record->fields) {
    const Json& set = field(value, f.name);
    if (!set.is_null() || !f.omit_null) record[f.name] = normalized(f.type, set);
  }
  return record;
}

}  // namespace

ZrvContracts::ZrvContracts(const Resources& resources) {
  const auto file = resources.read_json("Content/wire-schema.json");
  if (file) schema_ = WireSchema::parse(*file);
  if (schema_) {
    identity_ = read_identity(resources);
  } else {
    log_error("Invalid wire schema");
  }
}

std::optional<Json> ZrvContracts::decode(std::string_view record, std::string_view text, bool request) const {
  if (!schema_ || !ZrvStrictJson::valid(text, record, *schema_) || !no_duplicate_keys(text))
    return std::nullopt;
  const auto value = parse_json(text);
  if (!value || !validate(record, *value, request)) return std::nullopt;
  return normalize(record, *value);
}

std::optional<Json> ZrvContracts::from_value(std::string_view record, const Json& value, bool request) const {
  if (to_text(value).size() > ZrvStrictJson::MAX_BYTES || !validate(record, value, request))
    return std::nullopt;
  return normalize(record, value);
}

std::string ZrvContracts::encode(std::string_view record, const Json& value) const {
  return validate(record, value, true) ? to_text(normalize(record, value)) : std::string();
}

bool ZrvContracts::validate(std::string_view type, const Json& value, bool request) const {
  const auto known = schema_ ? schema_->type(type) : std::nullopt;
  return known && valid(*known, value, request);
}

Json ZrvContracts::normalize(std::string_view type, const Json& value) const {
  const auto known = schema_ ? schema_->type(type) : std::nullopt;
  return known ? normalized(*known, value) : value;
}

bool ZrvContracts::has_field(std::string_view record, std::string_view field) const {
  const WireRecord* known = schema_ ? schema_->record(record) : nullptr;
  return known && known->find(field);
}

bool ZrvContracts::uuid(std::string_view text) {
  return is_uuid(text);
}

bool ZrvContracts::valid_utc_calendar(const Json& value) {
  const auto* text = value.get_ptr<const std::string*>();
  return text && parse_utc(*text);
}

bool ZrvContracts::no_duplicate_keys(std::string_view rest) {
  struct Container {
    bool object;
    std::set<std::string> keys;
  };
  std::vector<Container> open;
  while (!rest.empty()) {
    if (rest[0] == '"') {
      const auto text = ZrvStrictJson::take_quoted(rest);
      ZrvStrictJson::skip_space(rest);
      if (!text) return false;
      if (!rest.starts_with(':')) continue;
      if (open.empty() || !open.back().object || !open.back().keys.insert(*text).second) return false;
      continue;
    }
    if (rest[0] == '{' || rest[0] == '[') open.push_back({rest[0] == '{', {}});
    if (rest[0] == '}' || rest[0] == ']') {
      if (open.empty()) return false;
      open.pop_back();
    }
    rest.remove_prefix(1);
  }
  return open.empty();
}

std::size_t ZrvContracts::utf16_length(std::string_view text) {
  return zrv::utf16_length(text);
}

std::size_t ZrvContracts::unique_string_count(const Json& list) {
  std::set<std::string_view> distinct;
  for (const Json& item : list) {
    if (const auto* text = item.get_ptr<const std::string*>()) distinct.insert(*text);
  }
  return distinct.size();
}

std::string ZrvContracts::hash_bytes(std::string_view bytes) {
  return sha256_hex(bytes);
}

std::string ZrvContracts::content_hash(const std::map<std::string, std::string>& bytes_by_name) {
  Sha256 hash;
  for (const auto& [name, bytes] : bytes_by_name) {
    hash.add(name + '\n' + std::to_string(bytes.size()) + '\n');
    hash.add(bytes);
    hash.add("\n");
  }
  return hex(hash.finish());
}

}  // namespace zrv
