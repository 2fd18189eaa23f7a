// Screens, settings and texts that the HUD's layout is tried with.
#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "client/hud/layout/hud_layout.h"
#include "tests/engine/ui/screen.h"

namespace zrv::hud_screens {

using enum HudPart;

struct Format {
  Vec2f size;
  bool touch = true;
  bool notch = false;
};

inline std::vector<Format> formats() {
  std::vector<Format> all;
  constexpr Vec2f HELD[] = {{480, 320}, {568, 320},  {640, 360},  {667, 375},  {720, 360},  {780, 360},
                            {800, 360}, {844, 390},  {854, 480},  {896, 414},  {914, 411},  {932, 430},
                            {960, 600}, {1024, 600}, {1024, 768}, {1180, 820}, {1280, 800}, {1366, 1024}};
  constexpr Vec2f BELOW_BROWSER_BARS[] = {{568, 270}, {640, 300}, {667, 320}, {693, 320},
                                          {740, 300}, {812, 325}, {844, 340}};
  const auto add = [&](const Vec2f& size, float longer) {
    all.push_back({size, true, false});
    if (longer >= 720.0f && longer <= 932.0f) all.push_back({size, true, true});
  };
  for (const Vec2f& lying : HELD) {
    add(lying, lying.x);
    add({lying.y, lying.x}, lying.x);
  }
  for (const Vec2f& lying : BELOW_BROWSER_BARS) add(lying, lying.x);
  for (const float width : {540.0f, 720.0f, 960.0f, 1152.0f, 1280.0f, 1536.0f, 1720.0f, 2560.0f})
    all.push_back({{width, 720.0f}, false});
  return all;
}

struct Settings {
  float hud_scale = 1.0f;
  float text_scale = 1.0f;
  Mode mode = Mode::turf;
  bool lesson = false;
  bool gamepad = false;
  bool down = false;
};

inline LayoutInput input_for(const Format& screen, const Settings& settings) {
  LayoutInput input{.size = screen.size,
                    .touch_device = screen.touch,
                    .touch_active = screen.touch && !settings.gamepad,
                    .text_scale = settings.text_scale,
                    .hud_scale = settings.hud_scale,
                    .mode = settings.mode};
  const bool upright = screen.size.y > screen.size.x;
  if (screen.touch) input.display_safe = {{0.0f, 0.0f}, screen.size};
  if (screen.notch) {
    const Vec2f before = upright ? Vec2f(0.0f, 47.0f) : Vec2f(47.0f, 0.0f), after{before.x, 21.0f};
    input.display_safe = {before, screen.size - before - after};
  }
  const auto say = [&](HudPart part, std::string text) { input.parts[part].text = std::move(text); };
  say(score, "RED 000\nWarmup\n000 BLUE");
  say(zone_a, "A · Market · South side\nBLUE · Contested");
  say(zone_b, "B · Junction · Middle street\nRED · Capturing");
  say(zone_c, "C · Laundry · North side\nNeutral");
  say(health, "Respawning");
  say(ammunition, "Machine Pistol · L 00 | R 00");
  say(effects, "SHOES 00s · DUAL 00s");
  say(streak, "STREAK 00");
  say(call_hint, "◀ ▲ ▶ · HOLD ▶ HERO");
  say(input_hint, screen.touch ? "Practice · Touch" : "Practice · Keyboard / mouse");
  say(caption, "B · Skybridge · Over the street · Stay inside for 0 seconds. Contested: progress holds.");
  say(respawn, "DROPPED · BACK IN 0");
  say(sidearm, "HAWK");
  say(rifle, "SCAR");
  say(shotgun, "AUTO 12");
  say(special, "RPG");
  input.parts[version].least = {200.0f, 16.0f};
  input.parts[objective].least = Vec2f(170.0f, 64.0f) * std::max(settings.hud_scale, settings.text_scale);
  input.parts[objective].shown = settings.mode == Mode::turf && !settings.lesson;
  input.parts[practice_card].shown = settings.lesson;
  input.parts[call_status].shown = false;
  input.parts[respawn].shown = settings.down;
  return input;
}

// As large as the real one: a line, a sentence, and two buttons beside or below it.
inline Vec2f card_size(const LayoutMeasure::Card& card) {
  if (!card.buttons)
    return {card.width, 12.0f + 26.0f * card.text_scale *
                                    (1.0f + std::ceil(380.0f * card.text_scale / (card.width - 12.0f)))};
  const float scale = card.text_scale, buttons = 2.0f * card.unit + 150.0f * scale + card.gap;
  const float beside = card.width - 24.0f - buttons - card.gap, inner = card.width - 24.0f;
  const float button = std::max(card.unit, 48.0f * scale), line = 25.0f * scale, sentence = 380.0f * scale;
  const auto lines = [&](float width) { return std::ceil(sentence / width) * line; };
  const float below =
      beside >= 200.0f * scale ? std::max(button, lines(beside)) : lines(inner) + 8.0f + button;
  return {std::max(card.width, buttons + 24.0f), 24.0f + line + 8.0f + below};
}

inline LayoutResult layout(const LayoutInput& input) {
  return hud_layout(input, {shared_fonts(), card_size});
}

}  // namespace zrv::hud_screens
