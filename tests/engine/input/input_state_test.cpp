#include "engine/input/input_state.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(InputState, AGamepadThatIsGoneReadsReleased) {
  InputState input;
  input.pad_added(3, "Xbox Pad");
  input.apply({.kind = InputEvent::Kind::pad_button,
               .device = 3,
               .code = static_cast<int>(PadButton::a),
               .pressed = true});
  input.apply({.kind = InputEvent::Kind::pad_axis,
               .device = 3,
               .code = static_cast<int>(PadAxis::left_x),
               .value = 0.5f});
  EXPECT_TRUE(input.pad_button(3, PadButton::a));
  EXPECT_FLOAT_EQ(input.pad_axis(3, PadAxis::left_x), 0.5f);

  input.pad_removed(3);
  EXPECT_FALSE(input.pad_button(3, PadButton::a));
  EXPECT_FLOAT_EQ(input.pad_axis(3, PadAxis::left_x), 0.0f);
  EXPECT_TRUE(input.pads().empty());
}

TEST(InputState, LosingTheFocusLetsGoOfEverything) {
  InputState input;
  input.apply({.kind = InputEvent::Kind::key, .code = 'W', .pressed = true});
  input.apply(
      {.kind = InputEvent::Kind::mouse_button, .code = static_cast<int>(MouseButton::left), .pressed = true});
  ASSERT_TRUE(input.key('W') && input.mouse(MouseButton::left));
  input.release_all();
  EXPECT_FALSE(input.key('W') || input.mouse(MouseButton::left));
}

// Some systems give each touch a number of its own, as large as they like.
TEST(InputState, FingersAreCountedFromZero) {
  InputState input;
  constexpr std::int64_t FIRST = 0x7fff12345678, SECOND = -5;
  EXPECT_EQ(input.finger(FIRST, false), 0);
  EXPECT_EQ(input.finger(SECOND, false), 1);
  EXPECT_EQ(input.finger(FIRST, true), 0);
  EXPECT_EQ(input.finger(SECOND, false), 1) << "keeps its number";
  EXPECT_EQ(input.finger(99, false), 0) << "free again";
}

TEST(InputEvent, MovesOfTheMouseMergeBetweenClicks) {
  using Kind = InputEvent::Kind;
  std::vector<InputEvent> events;
  for (float i = 1.0f; i <= 6.0f; ++i) {
    events.push_back({.kind = Kind::mouse_motion, .position = Vec2f(i), .relative = {1.0f, -2.0f}});
    if (i == 2.0f) events.push_back({.kind = Kind::mouse_button, .code = 1, .pressed = true});
  }
  merge_motions(events);
  ASSERT_EQ(events.size(), 3u);
  EXPECT_EQ(events[0].relative, Vec2f(2.0f, -4.0f));
  EXPECT_EQ(events[1].kind, Kind::mouse_button);
  EXPECT_EQ(events[2].relative, Vec2f(4.0f, -8.0f));
  EXPECT_EQ(events[2].position, Vec2f(6.0f)) << "where the mouse is now";
}

TEST(Key, NamesAreThoseOnTheScreen) {
  EXPECT_EQ(Key::name('W'), "W");
  EXPECT_EQ(Key::name(Key::space), "Space");
  EXPECT_EQ(Key::name(Key::shift), "Shift");
  EXPECT_EQ(Key::name(Key::f1 + 11), "F12");
  EXPECT_EQ(Key::name(Key::pad_0 + 7), "Num 7");
  EXPECT_EQ(Key::name(99999), "");
}

TEST(InputState, CallsKeysAsThePlayersKeyboardDoes) {
  InputState input;
  EXPECT_EQ(input.key_name('W'), "W");
  input.keyboard_changed({{'W', "Z"}});
  EXPECT_EQ(input.key_name('W'), "Z");
  EXPECT_EQ(input.key_name('S'), "S");
}

}  // namespace
}  // namespace zrv
