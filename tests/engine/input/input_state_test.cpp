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

TEST(Key, NamesAreThoseOnTheScreen) {
  EXPECT_EQ(Key::name('W'), "W");
  EXPECT_EQ(Key::name(Key::space), "Space");
  EXPECT_EQ(Key::name(Key::shift), "Shift");
  EXPECT_EQ(Key::name(Key::f1 + 11), "F12");
  EXPECT_EQ(Key::name(Key::pad_0 + 7), "Num 7");
  EXPECT_EQ(Key::name(99999), "");
}

}  // namespace
}  // namespace zrv
