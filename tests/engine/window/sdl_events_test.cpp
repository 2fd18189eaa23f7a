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

TEST(SdlEvents, ShortcutsTypeNothing) {
  const auto typed = [](SDL_Scancode key, Uint16 held) {
    SDL_Event press{}, letter{};
    press.type = SDL_KEYDOWN;
    press.key.keysym.scancode = key;
    press.key.keysym.mod = held;
    letter.type = SDL_TEXTINPUT;
    SDL_strlcpy(letter.text.text, "м", sizeof letter.text.text);
    InputState input;
    Window::News news;
    for (const SDL_Event& event : {press, letter}) translate(event, {1280.0f, 720.0f}, 1.0f, news, input);
    return news.events.back().kind == InputEvent::Kind::text;
  };
  EXPECT_TRUE(typed(SDL_SCANCODE_V, KMOD_SHIFT));
  EXPECT_FALSE(typed(SDL_SCANCODE_V, KMOD_CTRL)) << "pasted with a Russian keyboard";
  EXPECT_FALSE(typed(SDL_SCANCODE_V, KMOD_GUI)) << "pasted with any";
  EXPECT_TRUE(typed(SDL_SCANCODE_Q, KMOD_CTRL | KMOD_ALT)) << "AltGr";
}

}  // namespace
}  // namespace zrv
