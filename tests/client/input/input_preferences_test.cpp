#include "client/input/input_preferences.h"

#include <functional>

#include <gtest/gtest.h>

#include "base/json.h"
#include "base/log.h"
#include "base/settings.h"
#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

using Change = std::function<void(Json&)>;

TEST(InputPreferences, RefusesWithTheFirstFault) {
  const struct {
    const char* name;
    Change change;
    std::string_view code;
  } cases[] = {
      {"nothing changed", [](Json&) {}, ""},
      {"version 3", [](Json& r) { r["schema_version"] = 3, r["dead_zone"] = 9; },
       "unsupported_settings_version"},
      {"version 2.0", [](Json& r) { r["schema_version"] = 2.0; }, "unsupported_settings_version"},
      {"no sensitivity", [](Json& r) { r.erase("mouse_sensitivity"); }, "invalid_number"},
      {"a text", [](Json& r) { r["dead_zone"] = "0.1"; }, "invalid_number"},
      {"fastest", [](Json& r) { r["touch_sensitivity"] = 3; }, ""},
      {"too fast", [](Json& r) { r["touch_sensitivity"] = 3.01; }, "sensitivity_range"},
      {"dead zone", [](Json& r) { r["dead_zone"] = 0.51; }, "invalid_dead_zone_or_inversion"},
      {"no inversion", [](Json& r) { r.erase("invert_y"); }, "invalid_dead_zone_or_inversion"},
      {"one key twice", [](Json& r) { r["bindings"]["jump"] = int{'W'}; }, "keyboard_binding_conflict"},
      {"no such key", [](Json& r) { r["bindings"]["jump"] = 99999; }, "keyboard_binding_conflict"},
      {"key 87.5", [](Json& r) { r["bindings"]["jump"] = 87.5; }, "keyboard_binding_conflict"},
      {"a key too many", [](Json& r) { r["bindings"]["dance"] = int{'J'}; }, "keyboard_binding_conflict"},
      {"three keys", [](Json& r) { r["bindings"] = {{"reload", 82}, {"jump", 32}, {"sprint", 70}}; },
       "keyboard_binding_conflict"},
      {"one button twice", [](Json& r) { r["gamepad_bindings"]["jump"] = 2; }, "controller_binding_conflict"},
      {"button 128", [](Json& r) { r["ui_bindings"]["back"] = 128; }, "controller_binding_conflict"},
      {"other menu buttons", [](Json& r) { r["ui_bindings"]["activate"] = 2; }, ""},
      {"no buttons", [](Json& r) { r.erase("gamepad_bindings"), r.erase("ui_bindings"); }, ""},
      {"narrow view", [](Json& r) { r["field_of_view"] = 59; }, "fov_range"},
      {"left-handed 1", [](Json& r) { r["southpaw"] = 1; }, "invalid_preference"},
      {"triggers swapped", [](Json& r) { r["fire_axis"] = 4, r["aim_axis"] = 5; }, ""},
      {"one trigger", [](Json& r) { r["aim_axis"] = 5; }, "trigger_binding_conflict"},
      {"fire by stick", [](Json& r) { r["fire_axis"] = 2; }, "trigger_binding_conflict"},
  };
  for (const auto& c : cases) {
    ZrvInputPreferences preferences;
    preferences.mouse_sensitivity = 0.5;
    const ZrvInputPreferences before = preferences;
    Json record = preferences.values();
    record["mouse_sensitivity"] = 2;
    c.change(record);
    const Result<> result = preferences.apply(record);
    EXPECT_EQ(result.code(), c.code) << c.name;
    EXPECT_EQ(preferences == before, !result) << c.name;
  }
}

TEST(InputPreferences, ReadsTheFirstVersion) {
  Json record = {{"touch_sensitivity", 1},
                 {"gamepad_sensitivity", 1},
                 {"mouse_sensitivity", 1},
                 {"dead_zone", 0.2},
                 {"invert_y", true}};
  record["bindings"] = {{"reload", 'F' + 0}, {"jump", Key::space + 0}, {"sprint", Key::shift + 0}};
  ZrvInputPreferences preferences;
  ASSERT_TRUE(preferences.apply(record));
  ZrvInputPreferences expected;
  expected.dead_zone = 0.2;
  expected.invert_y = true;
  expected.bindings[KeyAction::reload] = 'F';
  EXPECT_EQ(preferences, expected);
  EXPECT_EQ(preferences.values()["schema_version"], 2);

  record["bindings"]["jump"] = 'W' + 0;
  EXPECT_EQ(preferences.apply(record).code(), "keyboard_binding_conflict") << "it moves forward";
}

TEST(InputPreferences, AreKeptInAFile) {
  const TemporaryFolder folder;
  Files files(folder.path());
  ZrvInputPreferences saved, loaded;
  EXPECT_FALSE(loaded.load_from(files));
  saved.mouse_sensitivity = 0.37;
  saved.gamepad_bindings[PadAction::swap] = PadButton::left;
  saved.controller_intro_seen = true;
  ASSERT_TRUE(saved.save_to(files));
  EXPECT_TRUE(loaded.load_from(files));
  EXPECT_EQ(loaded, saved);

  const LogCapture log;
  for (const char* text : {"[controls]\npreferences=7\n", "no settings at all"}) {
    ASSERT_TRUE(files.write(ZrvInputPreferences::FILE, text));
    EXPECT_FALSE(loaded.load_from(files));
    EXPECT_EQ(loaded, saved);
  }
}

}  // namespace
}  // namespace zrv
