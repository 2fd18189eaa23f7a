#include "client/menu/text_scale.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "base/features.h"
#include "base/json.h"
#include "base/log.h"
#include "client/device/platform.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

class Phone : public ZrvPlatform {
 public:
  bool has_native_method(std::string_view name) const override { return name.starts_with("get_font_scale"); }
  double get_font_scale() override { return font_scale; }
  std::string get_font_scale_diagnostics() override { return account; }

  double font_scale = 1.0;
  std::string account;
};

class TextScaleTest : public testing::Test {
 protected:
  Screen screen;
  Phone phone;
  Features features{.debug = true};
  TextScale scale{screen.ui, &phone, features};
};

TEST_F(TextScaleTest, FollowsTheDeviceWithinBounds) {
  EXPECT_FALSE(TextScale(screen.ui, nullptr, features).refresh_native_text_scale("ready")) << "a desktop";
  const struct {
    double told;
    bool usable;
    float scale;
  } cases[] = {{0.85, true, 1.0f},
               {1.3, true, 1.3f},
               {0, false, 1.3f},
               {-1, false, 1.3f},
               {2.0, true, 1.5f},
               {NAN, false, 1.5f},
               {std::numeric_limits<double>::infinity(), false, 1.5f}};
  for (const auto& c : cases) {
    phone.font_scale = c.told;
    EXPECT_EQ(scale.refresh_native_text_scale("resume"), c.usable) << c.told;
    EXPECT_EQ(screen.ui.text_scale(), c.scale) << c.told;
  }
}

TEST_F(TextScaleTest, PrintsEightDiagnosticsInDebugBuilds) {
  const LogCapture log;
  for (int i = 0; i < 9; ++i) scale.refresh_native_text_scale("resume");
  EXPECT_EQ(log.diagnostics().size(), 8u);
  features.debug = false;
  TextScale(screen.ui, &phone, features).refresh_native_text_scale("ready");
  EXPECT_EQ(log.diagnostics().size(), 8u);
}

TEST_F(TextScaleTest, KeepsWhatIsSoundOfADevicesAccount) {
  const std::string sound = R"({"schemaVersion": 1, "contextFontScale": 1.2, "activityFontScale": null,
    "settingsFontScale": 1.2, "getter": 1.2, "scaledDensity": 12, "contextAvailable": true,
    "activityAvailable": true, "settingsAvailable": true, "error": false})";
  const auto changed = [&](const std::string& from, const std::string& to) {
    return std::string(sound).replace(sound.find(from), from.size(), to);
  };
  const struct {
    std::string text;
    bool error;
    Json context_scale;
  } cases[] = {
      {sound, false, 1.2},
      {changed("\"getter\": 1.2", "\"getter\": 5.0"), true, 1.2},
      {changed("\"contextAvailable\": true", "\"contextAvailable\": 1"), true, 1.2},
      {changed("\"error\": false", "\"error\": true"), true, 1.2},
      {changed("\"schemaVersion\": 1", "\"schemaVersion\": 2"), true, nullptr},
      {changed("\"getter\"", "\"other\""), true, nullptr},
      {changed("{", "{\"eleventh\": 1, "), true, nullptr},
      {sound + std::string(2049 - sound.size(), ' '), true, nullptr},
      {"", true, nullptr},
  };
  for (const auto& c : cases) {
    phone.account = c.text;
    const Json record = scale.font_diagnostic_record(1.2);
    EXPECT_EQ(record["native_error"], c.error) << c.text;
    EXPECT_EQ(record["native"]["contextFontScale"], c.context_scale) << c.text;
    EXPECT_EQ(record["native"].size(), 10u);
  }
}

}  // namespace
}  // namespace zrv
