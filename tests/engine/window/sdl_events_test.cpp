#include "engine/window/sdl_events.h"

#include <gtest/gtest.h>

#include <set>
#include <string>
#include <vector>

#include <SDL2/SDL.h>

namespace zrv {
namespace {

TEST(SdlEvents, EachKeyThatTypesSomethingCanBeToldFromAllOthers) {
  std::vector<int> places{SDL_SCANCODE_NONUSBACKSLASH};  // beside the left Shift of European keyboards
  for (int place = SDL_SCANCODE_A; place <= SDL_SCANCODE_SLASH; ++place) places.push_back(place);
  std::set<std::string> names;
  for (const int place : places) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.state = SDL_PRESSED;
    event.key.keysym.scancode = static_cast<SDL_Scancode>(place);
    Window::News news;
    InputState input;
    translate(event, {1280.0f, 720.0f}, 1.0f, news, input);
    ASSERT_EQ(news.events.size(), 1u) << SDL_GetScancodeName(event.key.keysym.scancode);
    EXPECT_TRUE(names.insert(input.key_name(news.events[0].code)).second) << *names.rbegin();
  }
  EXPECT_FALSE(names.contains(""));
}

}  // namespace
}  // namespace zrv
