#include <cmath>
#include <string_view>

#include <SDL2/SDL.h>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "engine/gl/device.h"
#include "engine/window/kinds.h"
#include "engine/window/page.h"
#include "engine/window/sdl_events.h"

namespace zrv {
namespace {

PixelRect scaled(const PixelRect& area, float by) {
  const auto part = [=](int length) {
    return static_cast<int>(std::lround(static_cast<float>(length) * by));
  };
  return {part(area.x), part(area.y), part(area.width), part(area.height)};
}

class SdlWindow : public Window {
 public:
  SdlWindow(SDL_Window* window, SDL_GLContext context)
      : Window(Kind::shown), window_(window), context_(context), waits_(SDL_GL_SetSwapInterval(1) == 0) {
    read_keyboard(input_);
  }
  ~SdlWindow() override {
    if (motor_) SDL_HapticClose(motor_);
    SDL_GL_DeleteContext(context_);
    SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER);
  }

  News poll() override {
    News news;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
      const std::size_t before = news.events.size();
      translate(event, Vec2f(size()) / pixels_a_unit, scale() / pixels_a_unit, news, input_);
      for (std::size_t i = before; i < news.events.size(); ++i) input_.apply(news.events[i]);
    }
    merge_motions(news.events);
#ifdef __EMSCRIPTEN__
    captured_ = page::pointer_captured();
#endif
    return news;
  }

  void present() override { SDL_GL_SwapWindow(window_); }

  // Not all drivers wait, and none does for a window that nobody sees.
  int enough_frames() const override {
    constexpr int UNSEEN = 10;
    if (SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED) return UNSEEN;
    if (waits_) return 0;
    SDL_DisplayMode mode;
    const bool known = SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window_), &mode) == 0;
    return known && mode.refresh_rate > 0 ? mode.refresh_rate : 60;
  }

  Vec2i size() const override {
    Vec2i pixels(0);
    SDL_GL_GetDrawableSize(window_, &pixels.x, &pixels.y);
    return pixels;
  }

  float dpi() const override {
#ifdef __EMSCRIPTEN__
    return page::dpi();
#endif
    float dots = 0.0f;
    const int display = SDL_GetWindowDisplayIndex(window_);
    return display >= 0 && SDL_GetDisplayDPI(display, nullptr, &dots, nullptr) == 0 && dots > 0 ? dots
                                                                                                : 96.0f;
  }

  // Only phones have notches; SDL knows them as the display's usable area.
  PixelRect safe_area() const override {
#ifdef __EMSCRIPTEN__
    const auto [left, top, right, bottom] = page::covered();
    const auto pixels = [this](float length) { return static_cast<int>(std::lround(length * scale())); };
    return {pixels(left), pixels(top), size().x - pixels(left + right), size().y - pixels(top + bottom)};
#endif
#if defined(__ANDROID__) || defined(__IPHONEOS__)
    SDL_Rect usable;
    if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window_), &usable) == 0)
      return scaled({usable.x, usable.y, usable.w, usable.h}, scale());
#endif
    return Window::safe_area();
  }

  bool touchscreen() const override {
#ifdef __EMSCRIPTEN__
    return page::has_touchscreen();
#endif
    for (int i = 0; i < SDL_GetNumTouchDevices(); ++i)
      if (SDL_GetTouchDeviceType(SDL_GetTouchDevice(i)) == SDL_TOUCH_DEVICE_DIRECT) return true;
    return false;
  }

  void capture_pointer(bool captured) override {
#ifdef __EMSCRIPTEN__
    page::capture_pointer(captured);
#else
    Window::capture_pointer(captured);
    SDL_SetRelativeMouseMode(captured ? SDL_TRUE : SDL_FALSE);
#endif
  }

  void type_text(bool on, const PixelRect& field) override {
    const PixelRect own = scaled(field, 1.0f / scale());
#ifdef __EMSCRIPTEN__
    page::type_text(on, own.x, own.y, own.width, own.height);
#endif
    if (!on) return SDL_StopTextInput();
    const SDL_Rect rect{own.x, own.y, own.width, own.height};
    SDL_SetTextInputRect(&rect);
    SDL_StartTextInput();
  }

  bool has_clipboard() const override { return true; }
  void set_clipboard(const std::string& text) override { SDL_SetClipboardText(text.c_str()); }
  std::string clipboard() const override {
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
  }
  bool open_address(const std::string& address) override {
#ifdef __linux__
    if (!find_program("xdg-open")) return false;  // SDL starts it, and calls that a success without it, too
#endif
    return address.starts_with("https://") && SDL_OpenURL(address.c_str()) == 0;
  }
  std::vector<std::string> languages() const override {
    std::vector<std::string> spoken;
    SDL_Locale* all = SDL_GetPreferredLocales();
    for (const SDL_Locale* one = all; one && one->language; ++one)
      spoken.push_back(one->country ? std::string(one->language) + "_" + one->country : one->language);
    SDL_free(all);
    return spoken;
  }
  // The device itself, not its gamepads.
  void vibrate(int ms) override {
    if (!motor_ && SDL_InitSubSystem(SDL_INIT_HAPTIC) == 0 && SDL_NumHaptics() > 0) {
      motor_ = SDL_HapticOpen(0);
      if (motor_) SDL_HapticRumbleInit(motor_);
    }
    if (motor_) SDL_HapticRumblePlay(motor_, 0.5f, static_cast<Uint32>(ms));
  }

 private:
  // How many pixels each of SDL's units has.
  float scale() const {
    int width = 0;
    SDL_GetWindowSize(window_, &width, nullptr);
    return width > 0 ? static_cast<float>(size().x) / static_cast<float>(width) : 1.0f;
  }

  SDL_Window* window_;
  SDL_GLContext context_;
  const bool waits_;  // present() does, for the display
  SDL_Haptic* motor_ = nullptr;
};

void set_hints() {
  // A finger is a finger and a mouse is a mouse: otherwise every touch would count twice.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  // The click that brings the window to the front is a click like any other.
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
  SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
}

// Whether the window's frame stays on the screen, beside panels.
bool fits_screen(const Window::Options& options) {
  constexpr int TITLE_BAR = 40;
  SDL_Rect room;
  return SDL_GetDisplayUsableBounds(0, &room) != 0 ||
         (options.width <= room.w && options.height + TITLE_BAR <= room.h);
}

// SDL forgets what it is told before its video has started.
void wish_for_context() {
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
}

}  // namespace

std::unique_ptr<Window> open_sdl_window(const Window::Options& options) {
  set_hints();
  if (SDL_InitSubSystem(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER) != 0) {
    log_error(std::string("no window: ") + SDL_GetError());
    return nullptr;
  }
  // SDL then draws where nobody sees it, unless it was told to.
  if (!SDL_GetHint(SDL_HINT_VIDEODRIVER) && SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
    log_error("no window: there is no display");
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER);
    return nullptr;
  }
  wish_for_context();
  Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  if (!fits_screen(options)) flags |= SDL_WINDOW_MAXIMIZED;
  SDL_Window* window = SDL_CreateWindow("Zorvane", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                        options.width, options.height, flags);
  const SDL_GLContext context = window ? SDL_GL_CreateContext(window) : nullptr;
  if (!context) {
    log_error(std::string("no OpenGL ES 3.0 window: ") + SDL_GetError());
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER);
    return nullptr;
  }
  print_diagnostic({{"zrv_stage", "window_opened"}, {"opengl", device_version()}, {"device", device_name()}});
  SDL_StopTextInput();
  return std::make_unique<SdlWindow>(window, context);
}

}  // namespace zrv
