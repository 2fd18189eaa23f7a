// What a player would notice, on all kinds of screens and with all settings.
#include "client/hud/layout/hud_layout.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>
#include <string>

#include "client/hud/objective.h"
#include "engine/ui/theme.h"
#include "sim/match/match.h"
#include "tests/client/hud/layout/screens.h"
#include "tests/sim/shipped_content.h"

namespace zrv {
namespace {

using namespace hud_screens;

constexpr const char* NAMES[] = {
    "fire",          "aim",        "reload",     "jump",       "sprint",      "interact",  "grenade",
    "medkit",        "crouch",     "special",    "sidearm",    "rifle",       "shotgun",   "movement",
    "throwable",     "view",       "cover",      "menu",       "snitch",      "homies",    "driveby",
    "hero",          "score",      "zone_a",     "zone_b",     "zone_c",      "minimap",   "version",
    "health_bar",    "health",     "ammunition", "effects",    "streak",      "call_hint", "input_hint",
    "caption",       "banner",     "respawn",    "hit_marker", "reload_ring", "kill_feed", "objective",
    "practice_card", "call_status"};
static_assert(std::size(NAMES) == HUD_PARTS);

bool is_button(HudPart part) {
  return part < score;
}
// Over the crosshair, or there for two seconds.
bool passes_by(HudPart part) {
  return part == hit_marker || part == reload_ring || part == respawn || part == caption || part == banner;
}

// --- What must hold

TextTier tier_of(HudPart part) {
  if (part == score || part == ammunition || part == respawn) return TextTier::hud_score;
  if (part == health || part == streak) return TextTier::hud_status;
  if (part == caption) return TextTier::caption;
  return is_button(part) ? TextTier::button : TextTier::metadata;
}

std::string cut_text(const LayoutInput& input, const LayoutResult& result, HudPart part, float scale) {
  const LayoutResult::Part& place = result.parts[part];
  std::string text = input.parts[part].text;
  if (text.empty() || place.rect.empty() || part == score) return {};
  if (part >= zone_a && part <= zone_c && result.short_zones) text = short_zone(text);
  Font font = Theme::font_for(tier_of(part)).scaled(scale);
  if (place.text_size > 0.0f) font = font.sized(place.text_size);
  const Fonts& fonts = shared_fonts();
  const auto lines = fonts.lines(font, text, place.rect.size.x, Wrap::words);
  float widest = 0.0f;
  for (const TextLine& line : lines) widest = std::max(widest, line.width);
  const float high = fonts.line_height(font) * static_cast<float>(lines.size());
  if (widest <= place.rect.size.x && high <= place.rect.size.y + 1.0f) return {};
  return std::string(NAMES[static_cast<std::size_t>(part)]) + " is cut; ";
}

std::string faults(const LayoutInput& input, const LayoutResult& result) {
  std::string found;
  const float scale = std::max(input.text_scale, input.hud_scale);
  const float side = std::min(input.size.x, input.size.y);
  const float free = std::min(std::max(side - 240.0f, side / 4.0f), 120.0f) - 0.2f;
  const Rect aim{(input.size - free) * 0.5f, Vec2f(free)};
  for (std::size_t i = 0; i < HUD_PARTS; ++i) {
    const auto part = static_cast<HudPart>(i);
    const Rect& rect = result.parts[part].rect;
    if (rect.empty()) continue;
    const std::string name = NAMES[i];
    const Vec2f outside =
        glm::max(result.safe.at - rect.at, rect.at + rect.size - result.safe.at - result.safe.size);
    if (std::max(outside.x, outside.y) > 0.01f) found += name + " leaves the safe area; ";
    if (is_button(part) && input.touch_device && std::min(rect.size.x, rect.size.y) < 48.0f)
      found += name + " is too small; ";
    if (!passes_by(part) && rect.overlaps(aim)) found += name + " covers the crosshair; ";
    found += cut_text(input, result, part, scale);
    for (std::size_t j = i + 1; j < HUD_PARTS; ++j)
      if (part != respawn && part != hit_marker && part != reload_ring &&
          !passes_by(static_cast<HudPart>(j)) && rect.grown(-0.01f).overlaps(result.parts.at(j).rect))
        found += name + " covers " + NAMES[j] + "; ";
  }
  for (const HudPart zone : {zone_b, zone_c})
    if (result.parts[zone].text_size != result.parts[zone_a].text_size)
      found += "zones are written in different sizes; ";
  return found;
}

std::string told(const Format& screen, const Settings& settings) {
  std::ostringstream text;
  text << screen.size.x << " x " << screen.size.y << (screen.notch ? " with a notch" : "") << ", HUD "
       << settings.hud_scale << ", texts " << settings.text_scale << ", " << zrv::text(settings.mode)
       << (settings.lesson ? ", lesson" : "") << (settings.gamepad ? ", gamepad" : "");
  return text.str();
}

std::vector<Settings> all_settings() {
  std::vector<Settings> all;
  for (const float hud_scale : {1.0f, 1.15f, 1.3f, 1.5f})
    for (const float text_scale : {1.0f, 1.5f})
      for (const Mode mode : {Mode::turf, Mode::tdm})
        for (const bool lesson : {false, true})
          for (const bool gamepad : {false, true})
            all.push_back({hud_scale, text_scale, mode, lesson, gamepad});
  return all;
}

TEST(HudLayout, NothingCoversCutsOrLeaves) {
  for (const Format& screen : formats())
    for (const Settings& settings : all_settings()) {
      if (settings.gamepad && !screen.touch) continue;
      const LayoutInput input = input_for(screen, settings);
      EXPECT_EQ(faults(input, layout(input)), "") << told(screen, settings);
    }
}

// Phones of today, and those of ten years ago below a browser's bars.
bool is_small(const Format& screen) {
  return screen.size.x > screen.size.y ? screen.size.x < 568.0f : screen.size.x < 360.0f;
}

std::string missing(const LayoutResult& result, const std::vector<HudPart>& wanted) {
  std::string names;
  for (const HudPart part : wanted)
    if (result.parts[part].rect.empty()) names += std::string(NAMES[static_cast<std::size_t>(part)]) + "; ";
  return names;
}

TEST(HudLayout, WhatMattersIsThereOnEveryPhone) {
  for (const Format& screen : formats())
    for (const Settings& settings : all_settings()) {
      if (is_small(screen) || settings.lesson || settings.gamepad) continue;
      std::vector<HudPart> wanted{menu,  snitch, homies,     driveby, hero,
                                  score, health, ammunition, streak,  caption};
      if (screen.touch)
        for (int part = 0; part <= static_cast<int>(throwable); ++part)
          wanted.push_back(static_cast<HudPart>(part));
      if (settings.mode == Mode::turf) wanted.insert(wanted.end(), {zone_a, zone_b, zone_c});
      EXPECT_EQ(missing(layout(input_for(screen, settings)), wanted), "") << told(screen, settings);
    }
}

// The smallest phones have no room for all of it at once.
TEST(HudLayout, NewsFindRoomWhileRareThingsAreAway) {
  for (const Format& screen : formats())
    for (const Mode mode : ZrvModes::IDS)
      for (const bool down : {false, true}) {
        if (is_small(screen)) continue;
        const Settings settings{.mode = mode, .down = down};
        LayoutInput input = input_for(screen, settings);
        for (const HudPart part : {hero, special, cover, interact, banner}) input.parts[part].shown = false;
        input.parts[caption] = {.shown = false};
        input.parts[effects].text = down ? "" : "SHOES 00s";
        input.call_status = {"YOU GOT SNITCHED ON · THEY SEE YOU  00"};
        // On the lowest others' fights are no news, but one's own end is.
        const HudPart news = screen.size.y < 300.0f && !down ? effects : kill_feed;
        EXPECT_EQ(missing(layout(input), {news, down ? respawn : effects}), "") << told(screen, settings);
        if (down) continue;  // then nothing of his runs
        input.parts[call_status].shown = true;
        EXPECT_EQ(missing(layout(input), {call_status}), "") << told(screen, settings);
      }
}

// --- Thumbs find buttons without the eyes

// The buttons that a thumb misses when it goes to where they were.
std::string missed(const LayoutResult& before, const LayoutResult& after) {
  std::string which;
  for (std::size_t i = 0; i < HUD_PARTS && is_button(static_cast<HudPart>(i)); ++i) {
    const Rect &from = before.parts.at(i).rect, &to = after.parts.at(i).rect;
    if (!from.empty() && !to.empty() && !to.holds(from.centre())) which += std::string(NAMES[i]) + "; ";
  }
  return which;
}

TEST(HudLayout, EveryPhoneHasRoomForTheLesson) {
  for (const Format& screen : formats())
    for (const Mode mode : ZrvModes::IDS) {
      if (is_small(screen)) continue;
      EXPECT_TRUE(layout(input_for(screen, {.mode = mode, .lesson = true})).parts[practice_card].shown)
          << screen.size.x << " x " << screen.size.y;
    }
}

TEST(HudLayout, NothingThatHappensMovesAButton) {
  for (const Format& screen : formats()) {
    LayoutInput input = input_for(screen, {});
    for (const HudPart part :
         {special, hero, interact, caption, banner, kill_feed, respawn, objective, cover})
      input.parts[part].shown = false;
    input.parts[ammunition].text = "Nine · 0 / 00";
    input.parts[effects].text = input.parts[caption].text = "";
    const LayoutResult calm = layout(input);
    LayoutInput busy = input_for(screen, {});
    busy.call_status = {"YOU GOT SNITCHED ON · THEY SEE YOU  00", "HOMIES ROLLING WITH YOU  00"};
    busy.parts[call_status].shown = true;
    const LayoutResult result = layout(busy);
    EXPECT_EQ(faults(busy, result), "") << told(screen, {});
    EXPECT_EQ(missed(calm, result), "") << told(screen, {});
  }
}

// Whoever enters a zone reads its whole name.
TEST(HudLayout, NoZoneOfAnyMapHasANameThatMovesAnything) {
  for (const std::string& map : shipped_content().maps.ids()) {
    ZrvMatch match(shipped_content(), {.map = map});
    for (const Format& screen : formats()) {
      LayoutInput input = input_for(screen, {});
      input.parts[caption].text = "";
      const LayoutResult before = layout(input);
      for (int zone = 0; zone < 3; ++zone) {
        match.zones.at(zone).contested = true;
        input.parts[caption].text = zone_advice(match, zone);
        const LayoutResult after = layout(input);
        for (std::size_t i = 0; i < HUD_PARTS; ++i)
          EXPECT_EQ(after.parts.at(i).rect, before.parts.at(i).rect)
              << NAMES[i] << " by \"" << input.parts[caption].text << "\", " << told(screen, {});
      }
    }
  }
}

TEST(HudLayout, AStepOfTheScaleMovesButtonsALittle) {
  for (const Format& screen : formats())
    for (const Mode mode : {Mode::turf, Mode::tdm}) {
      if (!screen.touch) continue;
      Settings settings{.mode = mode};
      LayoutResult before = layout(input_for(screen, settings));
      while (settings.hud_scale < 1.49f) {
        settings.hud_scale += 0.05f;
        const LayoutResult after = layout(input_for(screen, settings));
        EXPECT_EQ(missed(before, after), "") << told(screen, settings);
        before = after;
      }
    }
}

}  // namespace
}  // namespace zrv
