#include "client/shop/cosmetics/item_swatch.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/json.h"
#include "engine/ui/control.h"
#include "sim/rules/cosmetics.h"

namespace zrv {
namespace {

constexpr float SIDE = 40.0f;

// The colours of a material that guns are covered with, under the skin's tint.
struct Set {
  std::string_view name;
  Color light, dark;
};
constexpr Set SETS[] = {{"gold", Color::hex(0xf2c45a), Color::hex(0x8f6420)},
                        {"silver", Color::hex(0xd9dee4), Color::hex(0x7d848d)},
                        {"marble", Color::hex(0xefeae0), Color::hex(0xb9b1a4)},
                        {"carbon", Color::hex(0x3a3e45), Color::hex(0x17191d)},
                        {"scratched", Color::hex(0x8c9097), Color::hex(0x4d5157)}};

// Tints a material's colour as the gun does.
Color painted(const Color& own, const Json& skin) {
  const auto share = [&](std::string_view key) {
    return static_cast<float>(read_real(field(skin, key), 0.0, 1.0).value_or(0.0));
  };
  const Color tint = color_from(read_text(field(skin, "tint")).value_or("")).value_or(Color{});
  const Color under{own.r * tint.r, own.g * tint.g, own.b * tint.b};
  return mix(mix(own, under, share("tint_amount")), tint, share("flatten"));
}

void add(std::vector<Color>& colors, const Json& value) {
  if (const auto color = color_from(read_text(value).value_or(""))) colors.push_back(*color);
}

std::vector<Color> colors_of(const CatalogItem& item) {
  std::vector<Color> colors;
  if (item.kind == "weapon_skin") {
    const Json& skin = field(*item.source, "skin");
    for (const Json& color : field(skin, "colors")) add(colors, color);
    if (!colors.empty()) return colors;
    const auto* set = std::ranges::find(SETS, read_text(field(skin, "set")).value_or(""), &Set::name);
    if (set == std::end(SETS))
      add(colors, field(skin, "tint"));
    else
      colors = {painted(set->light, skin), painted(set->dark, skin)};
    return colors;
  }
  const Json& worn = field(*item.source, item.kind);
  for (const char* part : {"top", "bottom", "shoes"}) add(colors, field(worn, part));
  return colors;
}

// Slanted bands, the first colour widest.
void draw(Canvas& canvas, const std::vector<Color>& colors) {
  constexpr float SLANT = 10.0f;
  canvas.rect({{0.0f, 0.0f}, Vec2f(SIDE)}, colors.front());
  const float step = SIDE / static_cast<float>(colors.size() + 1);
  for (std::size_t i = 1; i < colors.size(); ++i) {
    const float x = step * static_cast<float>(i + 1);
    const Vec2f band[] = {{std::min(SIDE, x + SLANT * 0.5f), 0.0f},
                          {SIDE, 0.0f},
                          {SIDE, SIDE},
                          {std::max(0.0f, x - SLANT * 0.5f), SIDE}};
    canvas.polygon(band, colors[i]);
  }
  canvas.rect_outline({{0.0f, 0.0f}, Vec2f(SIDE)}, {1.0f, 1.0f, 1.0f, 0.25f}, 1.0f);
}

}  // namespace

void add_swatch(Control& row, const CatalogItem& item) {
  const std::vector<Color> colors = colors_of(item);
  if (colors.empty()) return;
  auto& swatch = row.add<Control>("Swatch");
  swatch.filter = Filter::ignore;
  swatch.set_min_size(Vec2f(SIDE));
  swatch.set_align(Align::start, Align::centre);
  swatch.paint = [colors](Canvas& canvas) { draw(canvas, colors); };
}

}  // namespace zrv
