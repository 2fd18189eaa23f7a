/*
 * Puts a label with the sponsor's web address on the boards of a map whose brand is known and has
 * a url, up to MAX_PLACEMENTS labels. setup() drops the old labels, then for each board finds the
 * brand, trims the address for reading, scales the text to the board and lays it on the face.
 */
#include "client/world/sponsor_urls.h"

#include <algorithm>
#include <numbers>

#include "client/menu/brands.h"
#include "engine/scene/text3d.h"

namespace zrv {
namespace {

constexpr Font FONT{.size = 48.0f};
constexpr float LETTERS_HIGH = 58.0f;  // of the font's size

std::string shown_address(std::string_view url) {
  url.remove_prefix(std::string_view("https://").size());
  if (url.ends_with('/')) url.remove_suffix(1);
  return std::string(url);
}

// The address stands on the lower edge of the board, a little off its face.
Transform place_of(const MapBrand& board) {
  constexpr float DEGREE = std::numbers::pi_v<float> / 180.0f;
  const Mat3 turned = turn(static_cast<float>(board.yaw) * DEGREE, board.flat ? -90.0f * DEGREE : 0.0f);
  return {turned, Vec3f(board.at) + turned * Vec3f(0.0f, -0.38f * static_cast<float>(board.size.y), 0.09f)};
}

}  // namespace

void ZrvSponsorUrls::setup(const ZrvMapData& map) {
  drop_children();
  std::size_t count = 0;
  for (const MapBrand& board : map.brands) {
    if (count == MAX_PLACEMENTS) return;
    const Brand* brand = services_.brands.find(board.brand);
    if (!brand || brand->url.empty()) continue;
    auto& label = add<Text3D>("SponsorUrl" + std::to_string(count++), shown_address(brand->url));
    label.font = FONT;
    label.outline = {{0.02f, 0.025f, 0.035f}, 10.0f};
    const Vec2f size(board.size);
    const float width = std::max(services_.fonts.width(FONT, label.text), 1.0f);
    // The smaller of two scales wins: the text may take 86% of the board's width, its letters 15%
    // of the height. On a 4 by 2 board a text 400 wide gets min(0.0086, 0.0052), so the height
    // decides.
    label.pixel_size = std::min(0.86f * size.x / width, 0.15f * size.y / LETTERS_HIGH);
    label.facing = Material::Facing::fixed;
    label.one_sided = true;
    label.draw_distance = 28.0f;
    label.draw_margin = 3.0f;
    label.transform = place_of(board);
  }
}

}  // namespace zrv
