// How the player wants the game to look and sound, and the file that keeps it.
#pragma once

#include <string_view>

#include "base/json_fwd.h"
#include "base/result.h"
#include "client/quality/quality.h"

namespace zrv {

class Files;

// What HUD, effects and first-person view go by.
struct PresentationUi {
  bool captions_enabled = true;
  double hud_scale = 1.0;    // 1 to 1.5
  double hud_opacity = 1.0;  // 0.5 to 1
  bool reduced_motion = false;

  bool operator==(const PresentationUi&) const = default;
};

struct PresentationValues {
  QualityTier quality_tier = QualityTier::low;
  double master_volume = 1.0;  // 0 to 1
  bool haptics_enabled = false;
  PresentationUi ui;

  bool operator==(const PresentationValues&) const = default;
};

// Of a stored record, also of one that was written before there were haptics.
Result<PresentationValues> parse_presentation(const Json& record);

class ZrvPresentationPreferences {
 public:
  static constexpr std::string_view FILE = "presentation-preferences.cfg";

  // The files outlive it.
  explicit ZrvPresentationPreferences(Files& files, std::string_view name = FILE)
      : files_(files), name_(name) {}

  const PresentationValues& values() const { return values_; }

  // A refusal changes nothing, neither here nor in the file.
  Result<> load();
  // Until the program ends.
  Result<> apply(const PresentationValues& values);
  Result<> apply_and_save(const PresentationValues& values);

 private:
  Files& files_;
  const std::string_view name_;
  PresentationValues values_;
};

}  // namespace zrv
