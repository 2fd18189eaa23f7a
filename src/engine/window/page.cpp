#include "engine/window/page.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>
#include <emscripten/html5.h>

// clang-format off
EM_JS(void, zrv_page_mark, (const char* attribute, const char* value), {
  const text = UTF8ToString(value);
  if (text) document.body.setAttribute(UTF8ToString(attribute), text);
  else document.body.removeAttribute(UTF8ToString(attribute));
});
EM_JS(int, zrv_page_touchscreen, (), { return navigator.maxTouchPoints > 0 ? 1 : 0; });
EM_JS(double, zrv_page_covered, (int side), {
  return parseFloat(getComputedStyle(document.documentElement).getPropertyValue("--covered").trim().split(" ")[side]) || 0;
});
EM_JS(int, zrv_page_letter, (int number), {
  const keys = Module["keyboard"], letter = keys && keys.get("Key" + String.fromCharCode(65 + number));
  return letter ? letter.codePointAt(0) : 0;
});
EM_JS(int, zrv_page_sound, (), {
  const SDL2 = Module["SDL2"];
  return SDL2 && SDL2.audioContext && SDL2.audioContext.state === "running" ? 1 : 0;
});
EM_JS(void, zrv_page_type, (int on, int x, int y, int width, int height), {
  Module.typeText(on, x, y, width, height);
});
EM_JS(void, zrv_page_capture, (int captured), {  // not all tablets have a pointer to capture
  if (!Module.canvas.requestPointerLock) return;
  if (captured) Promise.resolve(Module.canvas.requestPointerLock()).catch(() => {});
  else document.exitPointerLock();
});
EM_JS(int, zrv_page_captured, (), { return document.pointerLockElement ? 1 : 0; });
// clang-format on

namespace zrv::page {

void mark(const std::string& attribute, const std::string& value) {
  zrv_page_mark(attribute.c_str(), value.c_str());
}

bool has_touchscreen() {
  return zrv_page_touchscreen() != 0;
}

float dpi() {
  return 160.0f * static_cast<float>(emscripten_get_device_pixel_ratio());
}

std::array<float, 4> covered() {
  const auto side = [](int number) { return static_cast<float>(zrv_page_covered(number)); };
  return {side(0), side(1), side(2), side(3)};
}

int printed_letter(int number) {
  return zrv_page_letter(number);
}

bool plays_sound() {
  return zrv_page_sound() != 0;
}

void type_text(bool on, int x, int y, int width, int height) {
  if (has_touchscreen()) zrv_page_type(on ? 1 : 0, x, y, width, height);
}

void capture_pointer(bool captured) {
  zrv_page_capture(captured ? 1 : 0);
}

bool pointer_captured() {
  return zrv_page_captured() != 0;
}

}  // namespace zrv::page

#else

namespace zrv::page {

void mark(const std::string& /*attribute*/, const std::string& /*value*/) {}

}  // namespace zrv::page

#endif
