#include "client/settings/control_settings.h"

#include <gtest/gtest.h>

#include "engine/ui/slider.h"
#include "tests/client/settings/settings_fixture.h"

namespace zrv {
namespace {

struct ControlSettingsTest : testing::Test, SettingsSet {
  ZrvControlSettings& form = screen.ui.add<ZrvControlSettings>(services.all, router);

  Control* capture() { return screen.ui.find<Control>("BindingCapture"); }
  void begin(const char* name) {
    part(name).activate();
    ASSERT_TRUE(capture());
  }
  void press(PadButton button, int held_ms) {
    InputEvent event{.kind = InputEvent::Kind::pad_button, .code = static_cast<int>(button), .pressed = true};
    screen.tree.input(event);
    services.clock.advance_ms(held_ms);
    event.pressed = false;
    screen.tree.input(event);
    screen.frame();
  }
  void press_key(int key) {
    screen.key(key);
    screen.key(key, false);
    screen.frame();
  }
};

TEST_F(ControlSettingsTest, AKeyThatIsTakenNamesItsAction) {
  begin("keyboard_jump");
  press_key('W');
  ASSERT_TRUE(capture()) << "waits for another key";
  EXPECT_EQ(capture()->find<Label>("Status")->text(), "Binding unavailable: Keyboard · move forward: W");
  press(PadButton::a, 10);
  ASSERT_TRUE(capture()) << "not a key";
  press_key(Key::enter);
  EXPECT_FALSE(capture()) << "and Enter does not press the button that has the focus";
  EXPECT_EQ(part("keyboard_jump").text(), "Keyboard · jump: Enter");
  EXPECT_TRUE(part("keyboard_jump").has_focus());
  EXPECT_EQ(status(), "Binding changed. Save to keep it.");
  EXPECT_EQ(router.preferences.bindings[KeyAction::jump], Key::space) << "not yet";
}

TEST_F(ControlSettingsTest, TheButtonThatLeavesMenusCancelsOnlyWhenHeld) {
  begin("gamepad_interact");
  press(PadButton::b, 749);
  EXPECT_EQ(part("gamepad_interact").text(), "Gamepad · interact: Button 2");
  EXPECT_EQ(status(), "Binding changed. Save to keep it.");
  begin("gamepad_reload");
  press(PadButton::b, 100);
  ASSERT_TRUE(capture()) << "it is taken";
  press(PadButton::b, 750);
  EXPECT_FALSE(capture());
  EXPECT_EQ(status(), "Binding cancelled.");
  begin("keyboard_jump");
  press_key(Key::escape);
  EXPECT_FALSE(capture());
  begin("keyboard_jump");
  form.free_later();
  screen.frame();
  screen.frame();
  EXPECT_FALSE(capture()) << "goes with its form";
}

TEST_F(ControlSettingsTest, ActOnceTheyAreSaved) {
  part<Slider>("mouse_sensitivity").set_value(2.0);
  part("trigger_swap").activate();
  EXPECT_EQ(status(), "Unsaved control changes.");
  begin("keyboard_reload");
  press_key('T');
  EXPECT_EQ(router.preferences, ZrvInputPreferences());
  part("SaveControls").activate();
  EXPECT_EQ(status(), "Controls saved.");
  EXPECT_EQ(router.preferences.mouse_sensitivity, 2.0);
  EXPECT_EQ(router.preferences.fire_axis, PadAxis::left_trigger);
  EXPECT_EQ(router.preferences.aim_axis, PadAxis::right_trigger);
  EXPECT_EQ(router.preferences.bindings[KeyAction::reload], 'T');
  ZrvInputPreferences next_start;
  ASSERT_TRUE(next_start.load_from(files));
  EXPECT_EQ(next_start, router.preferences);
}

TEST_F(ControlSettingsTest, AFailedSaveKeepsTheEditsAndChangesNothing) {
  part("invert_y").activate();
  break_files();
  EXPECT_FALSE(form.commit());
  EXPECT_EQ(status(), "Controls could not be saved. Retry.");
  EXPECT_TRUE(part("invert_y").on());
  EXPECT_FALSE(router.preferences.invert_y);
}

TEST_F(ControlSettingsTest, ResetFillsInTheDefaults) {
  form.free_now();
  router.preferences = {.dead_zone = 0.3, .southpaw = true, .controller_intro_seen = true};
  router.preferences.bindings[KeyAction::jump] = 'J';
  auto& changed = screen.ui.add<ZrvControlSettings>(services.all, router);
  part("ResetControls").activate();
  EXPECT_EQ(status(), "Defaults restored. Save to keep them.");
  EXPECT_EQ(part("keyboard_jump").text(), "Keyboard · jump: Space");
  EXPECT_FALSE(part("southpaw").on());
  EXPECT_TRUE(router.preferences.southpaw) << "not yet";
  ASSERT_TRUE(changed.commit());
  EXPECT_EQ(router.preferences, (ZrvInputPreferences{.controller_intro_seen = true}));
}

}  // namespace
}  // namespace zrv
