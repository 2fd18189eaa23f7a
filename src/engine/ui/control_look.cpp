// What a control looks like: its own overrides, the themes above it, the standard theme.
#include <algorithm>

#include "engine/ui/control.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

const Theme& standard_theme() {
  static const Theme theme = Theme::standard();
  return theme;
}

bool same(const Outline& a, const Outline& b) {
  return a.color == b.color && a.width == b.width;
}
template <class T>
bool same(const T& a, const T& b) {
  return a == b;
}

}  // namespace

// `pick` takes the asked item out of a look: an optional.
template <class T, class Pick>
const T& Control::ask(const Pick& pick) const {
  static const T nothing{};
  if (look_ && pick(*look_)) return *pick(*look_);
  const auto under = [&](const Theme& theme, std::string_view name) -> const T* {
    const Look* look = theme.look(name);
    return look && pick(*look) ? &*pick(*look) : nullptr;
  };
  const auto in_theme = [&](const Theme& theme) {
    const T* found = variation_.empty() ? nullptr : under(theme, variation_);
    if (!found) found = under(theme, kind());
    return found ? found : under(theme, {});
  };
  for (const Control* control = this; control; control = control->above_)
    if (control->theme_)
      if (const T* found = in_theme(*control->theme_)) return *found;
  const T* found = in_theme(standard_theme());
  return found ? *found : nothing;
}

template <class T, class Pick>
void Control::set_own(const std::optional<T>& value, const Pick& pick, bool measured) {
  if (!look_ && !value) return;
  if (!look_) look_ = std::make_unique<Look>();
  std::optional<T>& own = pick(*look_);
  if (own.has_value() == value.has_value() && (!own || same(*own, *value))) return;
  own = value;
  if (measured) content_changed();
  redraw_ = true;
}

void Control::set_font(const std::optional<Font>& font) {
  set_own(font, [](Look& look) -> auto& { return look.font; }, true);
}
void Control::set_text_color(const std::optional<Color>& color, Look::State state) {
  set_own(color, [=](Look& look) -> auto& { return look.text[state]; }, false);
}
void Control::set_outline(const std::optional<Outline>& outline) {
  set_own(outline, [](Look& look) -> auto& { return look.outline; }, false);
}
void Control::set_style(const std::optional<StyleBox>& style, Look::State state) {
  set_own(style, [=](Look& look) -> auto& { return look.style[state]; }, true);
}
void Control::set_styles(const std::optional<StyleBox>& style) {
  for (int state = 0; state < Look::STATES; ++state) set_style(style, static_cast<Look::State>(state));
}
void Control::set_gap(Look::Gap gap, std::optional<Spacing> spacing) {
  set_own(spacing, [=](Look& look) -> auto& { return look.gap[gap]; }, true);
}

void Control::apply_text(const Font& font) {
  if (font == growing_font_) return;
  growing_font_ = font;
  content_changed();
}

float Control::text_scale() const {
  for (const Control* control = this; control; control = control->above_)
    if (const auto own = control->theme_ ? control->theme_->text_scale() : std::nullopt) return *own;
  return 1.0f;
}

Font Control::font() const {
  if (growing_font_ && !(look_ && look_->font)) return growing_font_->scaled(text_scale());
  return ask<Font>([](const Look& look) -> auto& { return look.font; });
}
const Outline& Control::outline() const {
  return ask<Outline>([](const Look& look) -> auto& { return look.outline; });
}
// A colour for the normal state holds for the others, but never makes what is disabled look alive.
const Color& Control::text_color(Look::State state) const {
  return ask<Color>([=](const Look& look) -> auto& {
    return look.text[look.text[state] || state == Look::disabled ? state : Look::normal];
  });
}
const StyleBox& Control::style(Look::State state) const {
  return ask<StyleBox>([=](const Look& look) -> auto& { return look.style[state]; });
}
float Control::gap(Look::Gap gap) const {
  const auto& spacing = ask<Spacing>([=](const Look& look) -> auto& { return look.gap[gap]; });
  return ui_ ? std::max(spacing.units, ui_->touch_units(spacing.dp)) : spacing.units;
}

void Control::set_theme(ThemePtr theme) {
  theme_ = std::move(theme);
  theme_revision_ = theme_ ? theme_->revision() : 0;
  all_stale();
  content_changed();
}

void Control::set_variation(std::string kind) {
  if (kind == variation_) return;
  variation_ = std::move(kind);
  content_changed();
}

void Control::all_stale() {
  min_width_ = min_height_ = -1.0f;
  stale_ = redraw_ = true;
  for (Control* child : controls_) child->all_stale();
}

// Themes are changed in place, without knowing who uses them.
void Control::check_themes() {
  if (theme_ && theme_revision_ != theme_->revision()) set_theme(theme_);
  for (Control* child : controls_) child->check_themes();
}

}  // namespace zrv
