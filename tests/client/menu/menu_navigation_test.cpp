#include "client/menu/menu_navigation.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/input/events.h"

namespace zrv {
namespace {

constexpr Vec2i NONE{0}, UP{0, -1}, DOWN{0, 1}, RIGHT{1, 0};

InputEvent button(PadButton which, bool pressed = true) {
  return {.kind = InputEvent::Kind::pad_button, .code = static_cast<int>(which), .pressed = pressed};
}
InputEvent axis(PadAxis which, float value) {
  return {.kind = InputEvent::Kind::pad_axis, .code = static_cast<int>(which), .value = value};
}

TEST(MenuNavigation, MakesOneDirectionOfAllThatIsHeld) {
  struct Step {
    InputEvent event;
    Vec2i answer;
  };
  const struct {
    const char* name;
    std::vector<Step> steps;
  } cases[] = {
      {"a stick engages late and lets go late",
       {{axis(PadAxis::left_y, 0.5f), NONE},
        {axis(PadAxis::left_y, 0.6f), DOWN},
        {axis(PadAxis::left_y, 0.4f), NONE},
        {axis(PadAxis::left_y, 0.9f), NONE},
        {axis(PadAxis::left_y, 0.3f), NONE},
        {axis(PadAxis::left_y, 0.6f), DOWN}}},
      {"up and down win over left and right",
       {{axis(PadAxis::left_x, 0.9f), RIGHT},
        {axis(PadAxis::left_y, -0.9f), UP},
        {axis(PadAxis::left_y, 0.0f), RIGHT}}},
      {"the same way twice is one",
       {{axis(PadAxis::left_y, -1.0f), UP},
        {button(PadButton::up), NONE},
        {button(PadButton::up, false), NONE}}},
      {"opposite ways end each other",
       {{button(PadButton::up), UP}, {button(PadButton::down), NONE}, {button(PadButton::up, false), DOWN}}},
      {"nothing else counts",
       {{axis(PadAxis::right_y, 1.0f), NONE},
        {axis(PadAxis::left_trigger, 1.0f), NONE},
        {button(PadButton::a), NONE},
        {{.code = Key::down, .pressed = true}, NONE}}},
  };
  for (const auto& c : cases) {
    ZrvMenuNavigation navigation;
    for (const Step& step : c.steps) EXPECT_EQ(navigation.observe(step.event, 0), step.answer) << c.name;
  }
}

TEST(MenuNavigation, RepeatsWhatIsHeld) {
  ZrvMenuNavigation navigation;
  EXPECT_EQ(navigation.repeat(10'000), NONE);
  navigation.observe(button(PadButton::right), 1000);
  std::vector<int> repeated;
  for (int now = 1000; now <= 1600; now += 20) {
    navigation.observe(axis(PadAxis::right_x, 0.5f), now);
    if (navigation.repeat(now) == RIGHT) repeated.push_back(now);
  }
  EXPECT_EQ(repeated, (std::vector{1300, 1400, 1500, 1600}));
  navigation.clear();
  EXPECT_EQ(navigation.repeat(5000), NONE);
  EXPECT_EQ(navigation.observe(button(PadButton::right, false), 5000), NONE);
}

}  // namespace
}  // namespace zrv
