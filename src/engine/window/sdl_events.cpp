#include "engine/window/sdl_events.h"

#include <array>
#include <map>
#include <string>
#include <utility>

#include <SDL2/SDL.h>

#include "engine/window/page.h"

namespace zrv {
namespace {

using Kind = InputEvent::Kind;

// clang-format off
constexpr std::array<std::pair<SDL_Scancode, int>, 38> SPECIAL_KEYS{{
    {SDL_SCANCODE_SPACE, Key::space},         {SDL_SCANCODE_ESCAPE, Key::escape},       {SDL_SCANCODE_RETURN, Key::enter},
    {SDL_SCANCODE_KP_ENTER, Key::enter},      {SDL_SCANCODE_TAB, Key::tab},             {SDL_SCANCODE_BACKSPACE, Key::backspace},
    {SDL_SCANCODE_INSERT, Key::insert},       {SDL_SCANCODE_DELETE, Key::remove},       {SDL_SCANCODE_HOME, Key::home},
    {SDL_SCANCODE_END, Key::end},             {SDL_SCANCODE_PAGEUP, Key::page_up},      {SDL_SCANCODE_PAGEDOWN, Key::page_down},
    {SDL_SCANCODE_LEFT, Key::left},           {SDL_SCANCODE_RIGHT, Key::right},         {SDL_SCANCODE_UP, Key::up},
    {SDL_SCANCODE_DOWN, Key::down},           {SDL_SCANCODE_LSHIFT, Key::shift},        {SDL_SCANCODE_RSHIFT, Key::shift},
    {SDL_SCANCODE_LCTRL, Key::ctrl},          {SDL_SCANCODE_RCTRL, Key::ctrl},          {SDL_SCANCODE_LALT, Key::alt},
    {SDL_SCANCODE_RALT, Key::alt},            {SDL_SCANCODE_LGUI, Key::meta},           {SDL_SCANCODE_RGUI, Key::meta},
    {SDL_SCANCODE_CAPSLOCK, Key::caps_lock},  {SDL_SCANCODE_APPLICATION, Key::menu},    {SDL_SCANCODE_AC_BACK, Key::back},
    {SDL_SCANCODE_VOLUMEUP, Key::volume_up},  {SDL_SCANCODE_VOLUMEDOWN, Key::volume_down},
    {SDL_SCANCODE_KP_PLUS, Key::pad_add},     {SDL_SCANCODE_KP_MINUS, Key::pad_subtract},
    {SDL_SCANCODE_KP_MULTIPLY, Key::pad_multiply}, {SDL_SCANCODE_KP_DIVIDE, Key::pad_divide},
    {SDL_SCANCODE_KP_PERIOD, Key::pad_point}, {SDL_SCANCODE_0, '0'},                    {SDL_SCANCODE_KP_0, Key::pad_0},
    {SDL_SCANCODE_GRAVE, '`'},                {SDL_SCANCODE_NONUSBACKSLASH, '<'},
}};
// Signs in the order of SDL's scancodes, from SDL_SCANCODE_MINUS on.
constexpr std::string_view SIGNS = "-=[]\\#;'`,./";
// clang-format on

int key_code(SDL_Scancode key) {
  for (const auto& [theirs, ours] : SPECIAL_KEYS)
    if (theirs == key) return ours;
  if (key >= SDL_SCANCODE_A && key <= SDL_SCANCODE_Z) return 'A' + (key - SDL_SCANCODE_A);
  if (key >= SDL_SCANCODE_1 && key <= SDL_SCANCODE_9) return '1' + (key - SDL_SCANCODE_1);
  if (key >= SDL_SCANCODE_MINUS && key <= SDL_SCANCODE_SLASH)
    return SIGNS[static_cast<std::size_t>(key - SDL_SCANCODE_MINUS)];
  if (key >= SDL_SCANCODE_F1 && key <= SDL_SCANCODE_F12) return Key::f1 + (key - SDL_SCANCODE_F1);
  if (key >= SDL_SCANCODE_KP_1 && key <= SDL_SCANCODE_KP_9) return Key::pad_0 + 1 + (key - SDL_SCANCODE_KP_1);
  return Key::none;
}

void add_key(const SDL_KeyboardEvent& key, Window::News& news) {
  const int code = key_code(key.keysym.scancode);
  if (code == Key::none) return;
  if (code == Key::back && key.state == SDL_PRESSED) news.notices.push_back(WindowNotice::back);
  // Ctrl with Alt is how AltGr arrives, which types letters and is no shortcut.
  const bool ctrl = (key.keysym.mod & (KMOD_CTRL | KMOD_GUI)) != 0 && (key.keysym.mod & KMOD_ALT) == 0;
  news.events.push_back({.kind = Kind::key,
                         .code = code,
                         .pressed = key.state == SDL_PRESSED,
                         .repeat = key.repeat != 0,
                         .shift = (key.keysym.mod & KMOD_SHIFT) != 0,
                         .ctrl = ctrl});
}

int mouse_code(int button) {
  switch (button) {
    case SDL_BUTTON_MIDDLE:
      return static_cast<int>(MouseButton::middle);
    case SDL_BUTTON_RIGHT:
      return static_cast<int>(MouseButton::right);
    default:
      return button;
  }
}

void add_finger(const SDL_TouchFingerEvent& finger, const Vec2f& size, Window::News& news,
                InputState& input) {
  const bool lifted = finger.type == SDL_FINGERUP;
  news.events.push_back({.kind = finger.type == SDL_FINGERMOTION ? Kind::drag : Kind::touch,
                         .device = input.finger(finger.fingerId, lifted),
                         .pressed = !lifted,
                         .position = Vec2f(finger.x, finger.y) * size,
                         .relative = Vec2f(finger.dx, finger.dy) * size});
}

void add_axis(const SDL_ControllerAxisEvent& axis, Window::News& news) {
  const float value = static_cast<float>(axis.value) / (axis.value < 0 ? 32768.0f : 32767.0f);
  news.events.push_back({.kind = Kind::pad_axis, .device = axis.which, .code = axis.axis, .value = value});
}

void add_pad(int index, Window::News& news, InputState& input) {
  SDL_GameController* pad = SDL_GameControllerOpen(index);
  if (!pad) return;
  SDL_Joystick* joystick = SDL_GameControllerGetJoystick(pad);
#ifdef __EMSCRIPTEN__  // all of them are "Standard Gamepad"; the browser says more
  const char* name = SDL_JoystickName(joystick);
#else
  const char* name = SDL_GameControllerName(pad);
#endif
  input.pad_added(SDL_JoystickInstanceID(joystick), name ? name : "");
  news.notices.push_back(WindowNotice::pads_changed);
}

void remove_pad(int id, Window::News& news, InputState& input) {
  SDL_GameControllerClose(SDL_GameControllerFromInstanceID(id));
  input.pad_removed(id);
  news.notices.push_back(WindowNotice::pads_changed);
}

void add_window_event(const SDL_WindowEvent& event, Window::News& news, InputState& input) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      news.notices.push_back(WindowNotice::resized);
      break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
      input.release_all();
      news.notices.push_back(WindowNotice::focus_lost);
      break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
      news.notices.push_back(WindowNotice::focus_gained);
      break;
#ifdef __EMSCRIPTEN__  // a page that nobody sees stands still, as a phone's game does in the background
    case SDL_WINDOWEVENT_HIDDEN:
      input.release_all();
      news.notices.push_back(WindowNotice::paused);
      break;
    case SDL_WINDOWEVENT_SHOWN:
      news.notices.push_back(WindowNotice::resumed);
      break;
#endif
    default:
      break;
  }
}

// In browsers SDL knows one keyboard only.
SDL_Keycode printed_on(SDL_Scancode place) {
#ifdef __EMSCRIPTEN__
  if (place <= SDL_SCANCODE_Z) return page::printed_letter(place - SDL_SCANCODE_A);
#endif
  return SDL_GetKeyFromScancode(place);
}

}  // namespace

// Digits are printed on all keyboards. So are Latin letters on Greek or Russian ones, at their usual places.
void read_keyboard(InputState& input) {
  constexpr SDL_Keycode END_OF_LATIN = 0x250;
  std::map<int, std::string> names;
  for (int i = SDL_SCANCODE_A; i <= SDL_SCANCODE_NONUSBACKSLASH; ++i) {
    const auto place = static_cast<SDL_Scancode>(i);
    const int code = key_code(place);
    const SDL_Keycode printed = printed_on(place);
    const bool movable = code > ' ' && code < Key::escape && (code < '0' || code > '9');
    if (movable && printed > ' ' && printed < END_OF_LATIN) names[code] = SDL_GetKeyName(printed);
  }
  input.keyboard_changed(std::move(names));
}

void translate(const SDL_Event& event, const Vec2f& size, float scale, Window::News& news,
               InputState& input) {
  switch (event.type) {
    case SDL_QUIT:
      news.notices.push_back(WindowNotice::quit);
      break;
    case SDL_APP_WILLENTERBACKGROUND:
      input.release_all();
      news.notices.push_back(WindowNotice::paused);
      break;
    case SDL_APP_DIDENTERFOREGROUND:
      news.notices.push_back(WindowNotice::resumed);
      break;
    case SDL_WINDOWEVENT:
      add_window_event(event.window, news, input);
      break;
    case SDL_DISPLAYEVENT:  // turned over: the window has its old size, the notch is on the other side
      if (event.display.event == SDL_DISPLAYEVENT_ORIENTATION) news.notices.push_back(WindowNotice::resized);
      break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      add_key(event.key, news);
      break;
    case SDL_KEYMAPCHANGED:
      read_keyboard(input);
      break;
    case SDL_TEXTINPUT:  // comes right after its key; X11 tells of a shortcut's letter as well
      if (news.events.empty() || !news.events.back().ctrl)
        news.events.push_back({.kind = Kind::text, .text = event.text.text});
      break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      news.events.push_back({.kind = Kind::mouse_button,
                             .code = mouse_code(event.button.button),
                             .pressed = event.button.state == SDL_PRESSED,
                             .position = Vec2f(event.button.x, event.button.y) * scale});
      break;
    case SDL_MOUSEMOTION:
      news.events.push_back({.kind = Kind::mouse_motion,
                             .position = Vec2f(event.motion.x, event.motion.y) * scale,
                             .relative = Vec2f(event.motion.xrel, event.motion.yrel)});
      break;
    case SDL_MOUSEWHEEL:
      news.events.push_back({.kind = Kind::wheel,
                             .position = input.pointer(),
                             .relative = Vec2f(event.wheel.preciseX, event.wheel.preciseY)});
      break;
    case SDL_FINGERDOWN:
    case SDL_FINGERUP:
    case SDL_FINGERMOTION:
      add_finger(event.tfinger, size, news, input);
      break;
    case SDL_CONTROLLERDEVICEADDED:
      add_pad(event.cdevice.which, news, input);
      break;
    case SDL_CONTROLLERDEVICEREMOVED:
      remove_pad(event.cdevice.which, news, input);
      break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
      news.events.push_back({.kind = Kind::pad_button,
                             .device = event.cbutton.which,
                             .code = event.cbutton.button,
                             .pressed = event.cbutton.state == SDL_PRESSED});
      break;
    case SDL_CONTROLLERAXISMOTION:
      add_axis(event.caxis, news);
      break;
    default:
      break;
  }
}

}  // namespace zrv
