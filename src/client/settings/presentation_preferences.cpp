#include "client/settings/presentation_preferences.h"

#include <cmath>
#include <limits>
#include <string>

#include "base/json.h"
#include "base/names.h"
#include "base/settings.h"

namespace zrv {
namespace {

constexpr int VERSION = 1;
constexpr std::string_view SECTION = "presentation", KEY = "preferences", HAPTICS = "haptics_enabled";
constexpr double ANY = std::numeric_limits<double>::max();

Json to_record(const PresentationValues& values) {
  return {{"schema_version", VERSION},
          {"quality_tier", text(values.quality_tier)},
          {"master_volume", values.master_volume},
          {"captions_enabled", values.ui.captions_enabled},
          {"hud_scale", values.ui.hud_scale},
          {"hud_opacity", values.ui.hud_opacity},
          {"reduced_motion", values.ui.reduced_motion},
          {HAPTICS, values.haptics_enabled}};
}

// Exactly the fields of our own records.
bool has_fields(const Json& record) {
  const Json ours = to_record({});
  if (!record.is_object() || record.size() != ours.size()) return false;
  for (const auto& field : ours.items())
    if (!record.contains(field.key())) return false;
  return true;
}

bool within(double value, double least, double most) {
  return value >= least && value <= most;  // never true for NaN
}

Result<> check(const PresentationValues& values) {
  if (!within(values.master_volume, 0.0, 1.0)) return Failure{"volume_range"};
  if (!within(values.ui.hud_scale, 1.0, 1.5)) return Failure{"hud_scale_range"};
  if (!within(values.ui.hud_opacity, 0.5, 1.0)) return Failure{"hud_opacity_range"};
  return {};
}

}  // namespace

Result<PresentationValues> parse_presentation(const Json& stored) {
  Json record = stored;
  if (record.is_object() && !record.contains(HAPTICS)) record[std::string(HAPTICS)] = false;
  if (!has_fields(record)) return Failure{"invalid_fields"};
  const auto get = [&](std::string_view name) -> const Json& { return field(record, name); };
  const Json& version = get("schema_version");
  if (!version.is_number_integer() || version != VERSION) return Failure{"unsupported_version"};
  const auto tier = from_text<QualityTier>(read_text(get("quality_tier")).value_or(""));
  if (!tier) return Failure{"invalid_quality"};
  const auto captions = read_bool(get("captions_enabled")), still = read_bool(get("reduced_motion")),
             haptics = read_bool(get(HAPTICS));
  if (!captions || !still || !haptics) return Failure{"invalid_boolean"};
  const auto volume = read_real(get("master_volume"), -ANY, ANY),
             scale = read_real(get("hud_scale"), -ANY, ANY),
             opacity = read_real(get("hud_opacity"), -ANY, ANY);
  if (!volume || !scale || !opacity) return Failure{"invalid_number"};
  const PresentationValues values{.quality_tier = *tier,
                                  .master_volume = *volume,
                                  .haptics_enabled = *haptics,
                                  .ui = {.captions_enabled = *captions,
                                         .hud_scale = *scale,
                                         .hud_opacity = *opacity,
                                         .reduced_motion = *still}};
  if (const Result<> good = check(values); !good) return Failure{good.code()};
  return values;
}

Result<> ZrvPresentationPreferences::load() {
  if (!files_.exists(name_)) return Failure{"settings_unavailable"};
  const auto values = parse_presentation(Settings(files_, std::string(name_)).get(SECTION, KEY));
  if (!values) return Failure{values.code()};
  values_ = *values;
  return {};
}

Result<> ZrvPresentationPreferences::apply(const PresentationValues& values) {
  const Result<> good = check(values);
  if (good) values_ = values;
  return good;
}

Result<> ZrvPresentationPreferences::apply_and_save(const PresentationValues& values) {
  if (const Result<> good = check(values); !good) return good;
  Settings file(files_, std::string(name_));
  file.set(SECTION, KEY, to_record(values));
  if (!file.save()) return Failure{"storage_failed"};
  values_ = values;
  return {};
}

}  // namespace zrv
