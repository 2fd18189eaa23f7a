// The records that client, server and backend exchange, as Content/wire-schema.json declares them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"

namespace zrv {

struct WireRecord;

struct WireType {
  enum class Kind { whole, flag, text, date_time, choice, record };

  Kind kind = Kind::text;
  bool list = false;
  std::int64_t max = 0;                               // whole
  const std::vector<std::string>* choices = nullptr;  // choice
  const WireRecord* record = nullptr;                 // record

  WireType item() const;
};

struct WireField {
  // Identifiers end up in request paths, so their form is checked wherever they are declared plain.
  enum class Form { any, uuid, digest };

  std::string name;
  WireType type;
  Form form = Form::any;
  bool required = false;
  bool omit_null = false;  // left out when unset, instead of travelling as null
};

struct WireRecord {
  std::string name;
  std::vector<WireField> fields;  // in wire order
  // What the types can't say; null for most records.
  bool (*rule)(const Json& record) = nullptr;

  const WireField* find(std::string_view field) const;
};

class WireSchema {
 public:
  // Nothing when a type is unknown or a field order doesn't list exactly the record's fields.
  static std::optional<WireSchema> parse(const Json& file);

  WireSchema(WireSchema&&) = default;
  WireSchema& operator=(WireSchema&&) = default;

  const WireRecord* record(std::string_view name) const;
  // "int", "Team[]", "RoomDto?" ...
  std::optional<WireType> type(std::string_view expression) const;

 private:
  struct Choice {
    std::string name;
    std::vector<std::string> values;
  };

  WireSchema() = default;
  bool read_choices(const Json& enums);
  bool read_fields(WireRecord& record, const Json& model, const Json& order);

  // Types point into these lists, which therefore never grow once types are read.
  std::vector<Choice> choices_;
  std::vector<WireRecord> records_;
};

}  // namespace zrv
