#include "client/input/input_preferences.h"

#include <limits>
#include <optional>
#include <string>

#include "base/json.h"
#include "base/names.h"
#include "base/settings.h"

namespace zrv {
namespace {

constexpr int VERSION = 2;
constexpr std::string_view SECTION = "controls", KEY = "preferences";
constexpr int LAST_BUTTON = 127;

// Codes and versions are written without a point.
std::optional<int> read_code(const Json& value, int min, int max) {
  const auto code = value.is_number_integer() ? read_whole(value, min, max) : std::nullopt;
  return code ? std::optional(static_cast<int>(*code)) : std::nullopt;
}

std::optional<int> read_binding(const Json& value, int /*of_keys*/) {
  const auto key = read_code(value, 1, std::numeric_limits<int>::max());
  return key && !Key::name(*key).empty() ? key : std::nullopt;
}

std::optional<PadButton> read_binding(const Json& value, PadButton) {
  const auto button = read_code(value, 0, LAST_BUTTON);
  return button ? std::optional(static_cast<PadButton>(*button)) : std::nullopt;
}

template <class Action, class Code>
bool read_bindings(const Json& record, Bindings<Action, Code>& out) {
  if (!record.is_object() || record.size() != out.codes.size()) return false;
  for (std::size_t i = 0; i < out.codes.size(); ++i) {
    const auto code = read_binding(field(record, names_of(Action{})[i]), Code{});
    const auto taken = out.codes.begin() + static_cast<std::ptrdiff_t>(i);
    if (!code || std::find(out.codes.begin(), taken, *code) != taken) return false;
    *taken = *code;
  }
  return true;
}

// The first version knew three keys; the others were fixed at what are the defaults now.
bool read_first_bindings(const Json& record, Bindings<KeyAction, int>& out) {
  Json whole = Json::object();
  for (std::size_t i = 0; i < out.codes.size(); ++i)
    whole[std::string(names_of(KeyAction{})[i])] = out.codes.at(i);
  if (!has_only_keys(record, {"reload", "jump", "sprint"}) || record.size() != 3) return false;
  whole.update(record);
  return read_bindings(whole, out);
}

template <class Action, class Code>
Json bindings_record(const Bindings<Action, Code>& bindings) {
  Json record = Json::object();
  for (std::size_t i = 0; i < bindings.codes.size(); ++i)
    record[std::string(names_of(Action{})[i])] = static_cast<int>(bindings.codes.at(i));
  return record;
}

// These leave `out` alone when there is nothing to read, and answer whether what is there is good.
bool read_flag(const Json& value, bool& out) {
  const auto flag = read_bool(value);
  if (flag) out = *flag;
  return flag || value.is_null();
}

bool read_number(const Json& value, double min, double max, double& out) {
  const auto number = read_real(value, min, max);
  if (number) out = *number;
  return number || value.is_null();
}

bool read_trigger(const Json& value, PadAxis& out) {
  const auto axis =
      read_code(value, static_cast<int>(PadAxis::left_trigger), static_cast<int>(PadAxis::right_trigger));
  if (axis) out = static_cast<PadAxis>(*axis);
  return axis || value.is_null();
}

template <class Action, class Code>
bool read_later_bindings(const Json& record, Bindings<Action, Code>& out) {
  return record.is_null() || read_bindings(record, out);
}

bool within(double value, double min, double max) {
  return value >= min && value <= max;
}

// The numbers that every version has.
Result<> read_numbers(const Json& values, ZrvInputPreferences& out) {
  constexpr double ANY = std::numeric_limits<double>::max();
  const struct {
    std::string_view name;
    double& out;
  } numbers[] = {{"touch_sensitivity", out.touch_sensitivity},
                 {"gamepad_sensitivity", out.gamepad_sensitivity},
                 {"mouse_sensitivity", out.mouse_sensitivity},
                 {"dead_zone", out.dead_zone}};
  for (const auto& number : numbers) {
    const auto value = read_real(field(values, number.name), -ANY, ANY);
    if (!value) return Failure{"invalid_number"};
    number.out = *value;
  }
  for (const double sensitivity : {out.touch_sensitivity, out.gamepad_sensitivity, out.mouse_sensitivity})
    if (!within(sensitivity, 0.25, 3.0)) return Failure{"sensitivity_range"};
  const auto invert = read_bool(field(values, "invert_y"));
  if (!within(out.dead_zone, 0.05, 0.5) || !invert) return Failure{"invalid_dead_zone_or_inversion"};
  out.invert_y = *invert;
  return {};
}

}  // namespace

Result<> ZrvInputPreferences::apply(const Json& values) {
  const auto get = [&](std::string_view name) -> const Json& { return field(values, name); };
  ZrvInputPreferences read;
  const auto version = get("schema_version").is_null() ? 1 : read_code(get("schema_version"), 1, VERSION);
  if (!version) return Failure{"unsupported_settings_version"};
  if (const Result<> numbers = read_numbers(values, read); !numbers) return numbers;
  const bool first = version == 1 && read_first_bindings(get("bindings"), read.bindings);
  if (!first && !read_bindings(get("bindings"), read.bindings)) return Failure{"keyboard_binding_conflict"};
  if (!read_later_bindings(get("gamepad_bindings"), read.gamepad_bindings) ||
      !read_later_bindings(get("ui_bindings"), read.ui_bindings))
    return Failure{"controller_binding_conflict"};
  if (!read_number(get("field_of_view"), 60.0, 90.0, read.field_of_view)) return Failure{"fov_range"};
  if (!read_flag(get("southpaw"), read.southpaw) ||
      !read_flag(get("controller_intro_seen"), read.controller_intro_seen))
    return Failure{"invalid_preference"};
  if (!read_trigger(get("fire_axis"), read.fire_axis) || !read_trigger(get("aim_axis"), read.aim_axis) ||
      read.fire_axis == read.aim_axis)
    return Failure{"trigger_binding_conflict"};
  *this = read;
  return {};
}

Json ZrvInputPreferences::values() const {
  return {{"schema_version", VERSION},
          {"touch_sensitivity", touch_sensitivity},
          {"gamepad_sensitivity", gamepad_sensitivity},
          {"mouse_sensitivity", mouse_sensitivity},
          {"dead_zone", dead_zone},
          {"invert_y", invert_y},
          {"bindings", bindings_record(bindings)},
          {"gamepad_bindings", bindings_record(gamepad_bindings)},
          {"ui_bindings", bindings_record(ui_bindings)},
          {"field_of_view", field_of_view},
          {"southpaw", southpaw},
          {"controller_intro_seen", controller_intro_seen},
          {"fire_axis", static_cast<int>(fire_axis)},
          {"aim_axis", static_cast<int>(aim_axis)}};
}

bool ZrvInputPreferences::load_from(Files& files, std::string_view name) {
  const Settings file(files, std::string(name));
  const Json& record = file.get(SECTION, KEY);
  return record.is_object() && apply(record);
}

bool ZrvInputPreferences::save_to(Files& files, std::string_view name) const {
  Settings file(files, std::string(name));
  file.set(SECTION, KEY, values());
  return file.save();
}

}  // namespace zrv
