#include "engine/ui/theme.h"

#include <cmath>

#include "base/table.h"

namespace zrv {
namespace {

constexpr Color GOLD = Theme::GOLD;
constexpr Color LIGHT = Color::hex(0xf2f4f7);
constexpr Color MUTED = Color::hex(0xb7c0cc);
constexpr Color DARK = Color::hex(0x111317);
constexpr Color FIELD{0.09f, 0.10f, 0.12f, 0.88f};
constexpr Color FIELD_LIT{0.16f, 0.18f, 0.21f, 0.92f};
constexpr Color RIM{1.0f, 1.0f, 1.0f, 0.16f};
constexpr Color LIT_RIM{1.0f, 1.0f, 1.0f, 0.6f};

// clang-format off
constexpr Table<TextTier, Font> TIERS{{
  // face         size line bold
  {Face::display, 32,  40,  false},  // title
  {Face::text,    24,  32,  true},   // section
  {Face::text,    18,  26,  false},  // body
  {Face::text,    18,  24,  true},   // button
  {Face::text,    18,  26,  true},   // price
  {Face::text,    14,  20,  false},  // metadata
  {Face::text,    18,  26,  false},  // disclosure
  {Face::text,    24,  32,  true},   // hud_score
  {Face::text,    24,  32,  true},   // hud_status
  {Face::text,    18,  26,  false},  // caption
}};
// clang-format on

void set_styles(Look& look, const Color& fill, const Color& lit, const Color& disabled) {
  look.style[Look::normal] = Theme::action_style(fill);
  look.style[Look::hover] = Theme::action_style(lit);
  look.style[Look::hover]->rim = LIT_RIM;
  look.style[Look::pressed] = look.style[Look::hover];
  look.style[Look::disabled] = Theme::action_style(disabled);
  look.style[Look::disabled]->rim.a = 0.0f;  // flat: nothing to press
}

void set_texts(Look& look, const Color& text, const Color& lit) {
  look.text[Look::normal] = look.text[Look::focus] = text;
  look.text[Look::hover] = look.text[Look::pressed] = lit;
  look.text[Look::disabled] = MUTED;
}

void add_buttons(Theme& theme, const Font& font) {
  for (const char* kind : {"Button", "CheckButton", "OptionButton"}) {
    Look& look = theme.change(kind);
    look.font = font;
    set_styles(look, FIELD, FIELD_LIT, FIELD);
    set_texts(look, LIGHT, kind == std::string_view("Button") ? GOLD : LIGHT);
  }
  Look& primary = theme.change("PrimaryButton");
  set_styles(primary, GOLD, GOLD, Color::hex(0x1b1f24));
  set_texts(primary, DARK, DARK);
}

void add_tracks(Theme& theme) {
  StyleBox track{.fill = Color::hex(0x2a3038), .radius = 999.0f};
  for (const char* kind : {"Slider", "ProgressBar", "Scroll"}) {
    Look& look = theme.change(kind);
    look.style[Look::normal] = track;
    look.text[Look::normal] = GOLD;  // the part that is filled
    look.text[Look::disabled] = MUTED;
  }
  theme.change("Scroll").text[Look::normal] = MUTED;
}

}  // namespace

const Look* Theme::look(std::string_view kind) const {
  const auto found = looks_.find(kind);
  return found == looks_.end() ? nullptr : &found->second;
}

Look& Theme::change(std::string_view kind) {
  ++revision_;
  const auto found = looks_.find(kind);
  return found == looks_.end() ? looks_[std::string(kind)] : found->second;
}

Font Theme::font_for(TextTier tier) {
  return TIERS[tier];
}

Theme Theme::standard(float text_scale) {
  Theme theme;
  theme.text_scale_ = text_scale;
  Look& all = theme.change();
  all.font = font_for(TextTier::body).scaled(text_scale);
  all.text[Look::normal] = LIGHT;
  all.text[Look::disabled] = MUTED;
  all.style[Look::focus] = focus_style();
  all.gap.fill(Spacing{8.0f, 8.0f});
  add_buttons(theme, font_for(TextTier::button).scaled(text_scale));
  set_styles(theme.change("TextField"), FIELD, FIELD_LIT, FIELD);
  add_tracks(theme);
  theme.change("VBox").gap[Look::separation] = Spacing{16.0f, 8.0f};
  theme.change("Panel").style[Look::normal] =
      StyleBox{.fill = Color::hex(0x111820), .radius = 8.0f, .margin = {12.0f, 12.0f}};
  theme.change("PickerList").style[Look::normal] = StyleBox{.fill = Color::hex(0x242b35, 0.98f),
                                                            .border = Color{1.0f, 1.0f, 1.0f, 0.25f},
                                                            .border_width = 1.0f,
                                                            .radius = 14.0f,
                                                            .margin = {6.0f, 6.0f}};
  Look& tooltip = theme.change("Tooltip");
  tooltip.font = font_for(TextTier::metadata).scaled(text_scale);
  tooltip.style[Look::normal] = StyleBox{.fill = DARK.alpha(0.96f),
                                         .border = Color{1.0f, 1.0f, 1.0f, 0.2f},
                                         .border_width = 1.0f,
                                         .radius = 6.0f,
                                         .margin = {10.0f, 6.0f}};
  return theme;
}

StyleBox Theme::action_style(const Color& fill) {
  return {.fill = fill,
          .border = DARK,
          .border_width = 6.0f,
          .radius = 12.0f,
          .margin = {16.0f, 12.0f},
          .rim = RIM};
}

StyleBox Theme::focus_style() {
  return {.border = GOLD, .border_width = 3.0f, .radius = 12.0f};
}

}  // namespace zrv
