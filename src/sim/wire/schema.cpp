#include "sim/wire/schema.h"

#include <algorithm>

#include "base/json.h"
#include "sim/wire/record_rules.h"

namespace zrv {

namespace {

template <class List>
auto find_named(const List& list, std::string_view name) -> decltype(list.data()) {
  const auto at = std::find_if(list.begin(), list.end(), [&](const auto& item) { return item.name == name; });
  return at == list.end() ? nullptr : &*at;
}

WireField::Form form_of(std::string_view name, std::string_view type) {
  constexpr std::string_view FREE[] = {
      "cosmetic_id", "equipped_cosmetic_id", "experiment_id", "item_id", "pack_id", "hero_id"};
  if (type != "string") return WireField::Form::any;
  if (name == "content_hash" || name == "result_hash") return WireField::Form::digest;
  if (name == "installation_nonce") return WireField::Form::uuid;
  const bool free = std::find(std::begin(FREE), std::end(FREE), name) != std::end(FREE);
  return name.ends_with("_id") && !free ? WireField::Form::uuid : WireField::Form::any;
}

}  // namespace

WireType WireType::item() const {
  WireType one = *this;
  one.list = false;
  return one;
}

const WireField* WireRecord::find(std::string_view field) const {
  return find_named(fields, field);
}

const WireRecord* WireSchema::record(std::string_view name) const {
  return find_named(records_, name);
}

std::optional<WireType> WireSchema::type(std::string_view expression) const {
  using Kind = WireType::Kind;
  WireType type;
  if (expression.ends_with('?')) expression.remove_suffix(1);
  type.list = expression.ends_with("[]");
  if (type.list) expression.remove_suffix(2);
  if (expression == "int" || expression == "uint") {
    type.kind = Kind::whole;
    type.max = expression == "int" ? 2147483647 : 4294967295;
  } else if (expression == "bool") {
    type.kind = Kind::flag;
  } else if (expression == "string") {
    type.kind = Kind::text;
  } else if (expression == "DateTimeOffset") {
    type.kind = Kind::date_time;
  } else if (const Choice* choice = find_named(choices_, expression)) {
    type.kind = Kind::choice;
    type.choices = &choice->values;
  } else if (const WireRecord* found = record(expression)) {
    type.kind = Kind::record;
    type.record = found;
  } else {
    return std::nullopt;
  }
  return type;
}

bool WireSchema::read_choices(const Json& enums) {
  for (const auto& item : enums.items()) {
    Choice choice{item.key(), {}};
    for (const Json& value : item.value()) {
      if (!value.is_string()) return false;
      choice.values.push_back(value.get<std::string>());
    }
    choices_.push_back(std::move(choice));
  }
  return true;
}

bool WireSchema::read_fields(WireRecord& record, const Json& model, const Json& order) {
  if (!model.is_object() || !order.is_array() || order.size() != model.size()) return false;
  for (const Json& entry : order) {
    const auto name = read_text(entry);
    if (!name || record.find(*name)) return false;
    const Json& description = field(model, *name);
    const auto expression = read_text(field(description, "type"));
    const auto required = read_bool(field(description, "required"));
    const auto declared = expression ? type(*expression) : std::nullopt;
    if (!declared || !required) return false;
    const bool omit_null = read_bool(field(description, "omit_null")).value_or(false);
    record.fields.push_back({*name, *declared, form_of(*name, *expression), *required, omit_null});
  }
  return true;
}

std::optional<WireSchema> WireSchema::parse(const Json& file) {
  const Json& models = field(file, "models");
  const Json& orders = field(file, "field_order");
  WireSchema schema;
  if (!models.is_object() || !schema.read_choices(field(file, "enums"))) return std::nullopt;
  // All names first: records refer to each other in any order.
  for (const auto& item : models.items()) {
    schema.records_.push_back({item.key(), {}, record_rule(item.key())});
  }
  for (WireRecord& record : schema.records_) {
    if (!schema.read_fields(record, field(models, record.name), field(orders, record.name)))
      return std::nullopt;
  }
  return schema;
}

}  // namespace zrv
