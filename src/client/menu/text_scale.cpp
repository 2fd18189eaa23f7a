#include "client/menu/text_scale.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "base/features.h"
#include "base/json.h"
#include "base/log.h"
#include "client/device/platform.h"
#include "client/menu/ui_theme.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr int MAX_PRINTED = 8;
constexpr std::size_t MAX_ANSWER = 2048;
constexpr double MAX_SCALE = 4.0;
constexpr double MAX_DENSITY = 16.0;

bool usable(double value) {
  return std::isfinite(value) && value > 0.0;
}

// The value as it may stand in a record of that kind: another flag, or a number or null. False when it may
// not.
bool take(Json& kept, const Json& told, double most) {
  const auto number = read_real(told, 0.0, most);
  const bool fits = kept.is_boolean() ? told.is_boolean() : told.is_null() || (number && usable(*number));
  if (fits) kept = told;
  return fits;
}

// What the device itself says. Damaged parts keep their defaults.
Json read_native(ZrvPlatform* platform, bool& error) {
  Json native{{"schemaVersion", 1},
              {"contextFontScale", nullptr},
              {"activityFontScale", nullptr},
              {"settingsFontScale", nullptr},
              {"getter", nullptr},
              {"scaledDensity", nullptr},
              {"contextAvailable", false},
              {"activityAvailable", false},
              {"settingsAvailable", false},
              {"error", true}};
  error = true;
  const bool asked = ZrvNativeMethods::supports(platform, "get_font_scale_diagnostics");
  const std::string text = asked ? platform->get_font_scale_diagnostics() : std::string();
  const Json answer = text.size() <= MAX_ANSWER ? parse_json(text).value_or(Json()) : Json();
  const auto known = native.items();
  if (!answer.is_object() || answer.size() != native.size() || answer.value("schemaVersion", Json()) != 1 ||
      !std::all_of(known.begin(), known.end(), [&](const auto& row) { return answer.contains(row.key()); }))
    return native;
  bool valid = true;
  for (const auto& [key, told] : answer.items())
    if (key != "schemaVersion")
      valid = take(native[key], told, key == "scaledDensity" ? MAX_DENSITY : MAX_SCALE) && valid;
  error = !valid || native["error"] == true;
  return native;
}

}  // namespace

bool TextScale::refresh_native_text_scale(std::string_view phase) {
  const float before = ui_.text_scale();
  std::optional<double> told;
  if (ZrvNativeMethods::supports(platform_, "get_font_scale")) told = platform_->get_font_scale();
  const bool answered = told && usable(*told);
  if (answered) {
    const float scale = std::clamp(static_cast<float>(*told), LEAST, MOST);
    if (scale != before) ui_.set_theme(ZrvUiTheme::create(scale));
  }
  log_native_font_diagnostic(phase, told, before);
  return answered;
}

Json TextScale::font_diagnostic_record(std::optional<double> value) const {
  const bool shown = value && usable(*value) && *value <= MAX_SCALE;
  bool error = true;
  Json native = read_native(platform_, error);
  return {{"singleton_present", platform_ != nullptr},
          {"method_present", ZrvNativeMethods::supports(platform_, "get_font_scale")},
          {"getter_value", shown ? Json(*value) : Json()},
          {"ui_scale", ui_.text_scale()},
          {"native", std::move(native)},
          {"native_error", error}};
}

// Prints in debug builds only, and not without end.
void TextScale::log_native_font_diagnostic(std::string_view phase, std::optional<double> value,
                                           float before) {
  if (!features_.debug || printed_ == MAX_PRINTED) return;
  Json record = font_diagnostic_record(value);
  record["zrv_stage"] = "native_font_diagnostic";
  record["phase"] = phase;
  record["count"] = ++printed_;
  record["ui_scale_before"] = before;
  print_diagnostic(record);
}

}  // namespace zrv
