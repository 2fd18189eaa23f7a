// What a browser knows of the page around the game, and SDL does not tell in time.
#pragma once

#include <array>
#include <string>

namespace zrv::page {

// Sets an attribute of the page's body, for whoever wrote the page. An empty value takes it away. Where there
// is no page nothing happens.
void mark(const std::string& attribute, const std::string& value);

#ifdef __EMSCRIPTEN__
// Asked of the page, as SDL hears of a touchscreen only with the first touch.
bool has_touchscreen();
// A CSS pixel is a density-independent one.
float dpi();
// How much of the left, top, right and bottom a phone's notch or corners cover, in CSS pixels.
std::array<float, 4> covered();
// The letter on the key that others call A, B... (0, 1...); 0 where the browser doesn't tell.
int printed_letter(int number);
// Whether the page may sound: not before somebody has pressed something, and not while nobody sees it.
bool plays_sound();

// Brings up the keyboard of a touchscreen, for a field at this place, in CSS pixels.
void type_text(bool on, int x, int y, int width, int height);

// Captures the pointer at once, which browsers allow during a click; SDL would wait for the next one. Escape
// and other windows end it without a word to SDL.
void capture_pointer(bool captured);
bool pointer_captured();
#endif

}  // namespace zrv::page
