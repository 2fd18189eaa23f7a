#include "client/people/avatar_from_photo.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <vector>

#include "base/json.h"

namespace zrv::ZrvAvatarFromPhoto {
namespace {

constexpr const char* SAVE_PATH = "avatar.json";
constexpr std::size_t LARGEST_FILE = 16384;
constexpr const char* TROUSERS = "#1f2a44";

// How light a colour is as pictures store it, not as light adds up.
float lightness(const Color& c) {
  return 0.2126f * c.r + 0.7152f * c.g + 0.0722f * c.b;
}

std::string as_text(const Color& c) {
  const auto byte = [](float part) {
    return static_cast<unsigned>(std::lround(std::clamp(part, 0.0f, 1.0f) * 255.0f));
  };
  std::array<char, 8> text{};
  std::snprintf(text.data(), text.size(), "#%02x%02x%02x", byte(c.r), byte(c.g), byte(c.b));
  return text.data();
}

Image small(const Image& photo) {
  constexpr int LONGEST = 256;
  const int longer = std::max(photo.width, photo.height);
  if (longer <= LONGEST) return photo;
  return photo.resized(std::max(1, photo.width * LONGEST / longer),
                       std::max(1, photo.height * LONGEST / longer));
}

// In parts of the picture's width and height.
Region part_of(const Image& image, double x, double y, double width, double height) {
  return {static_cast<int>(x * image.width), static_cast<int>(y * image.height),
          static_cast<int>(width * image.width), static_cast<int>(height * image.height)};
}

// Darker skins take later bodies of the list.
std::string_view body_for(const Color& skin) {
  constexpr auto COUNT = static_cast<int>(ZrvRules::AVATAR_BASES.size());
  const int index = static_cast<int>((1.0f - lightness(skin)) * COUNT);
  return ZrvRules::AVATAR_BASES[static_cast<std::size_t>(std::clamp(index, 0, COUNT - 1))];
}

const char* hair_style_of(const Image& image, const Color& hair) {
  if (lightness(hair) >= 0.18f) return "short";
  // Dark above the hair, too: it stands high.
  const Color above = image.color(image.width / 2, static_cast<int>(0.04 * image.height));
  return lightness(above) < 0.2f ? "afro" : "short";
}

}  // namespace

bool looks_like_skin(const Color& c) {
  const float warmth = c.r - c.b;
  return c.r > 0.12f && c.r >= c.g - 0.02f && c.g >= c.b - 0.03f && warmth > 0.03f && warmth < 0.6f;
}

Color median_color(const Image& image, const Region& region, bool skin_only) {
  constexpr double SAMPLES = 900.0;
  const int step = std::max(1, static_cast<int>(std::sqrt(region.width * region.height / SAMPLES)));
  std::array<std::vector<float>, 3> channels;
  for (int y = region.y; y < region.y + region.height; y += step)
    for (int x = region.x; x < region.x + region.width; x += step) {
      const Color c = image.color(std::clamp(x, 0, image.width - 1), std::clamp(y, 0, image.height - 1));
      if (skin_only && !looks_like_skin(c)) continue;
      channels[0].push_back(c.r);
      channels[1].push_back(c.g);
      channels[2].push_back(c.b);
    }
  if (channels[0].empty()) return {0.55f, 0.38f, 0.27f};
  const auto median = [](std::vector<float>& values) {
    const auto middle = values.begin() + static_cast<std::ptrdiff_t>(values.size() / 2);
    std::ranges::nth_element(values, middle);
    return *middle;
  };
  return {median(channels[0]), median(channels[1]), median(channels[2])};
}

Avatar analyze(const Image& photo) {
  const Image image = small(photo);
  const Color skin = median_color(image, part_of(image, 0.38, 0.32, 0.24, 0.2), true);
  const Color hair = median_color(image, part_of(image, 0.36, 0.08, 0.28, 0.12));
  const Color chin = median_color(image, part_of(image, 0.42, 0.55, 0.16, 0.07));
  const Color shirt = median_color(image, part_of(image, 0.2, 0.8, 0.6, 0.18));
  const bool bald = looks_like_skin(hair) && std::abs(lightness(hair) - lightness(skin)) < 0.08f;
  const float beard = lightness(skin) - lightness(chin);
  return {.base = std::string(body_for(skin)),
          .skin = as_text(skin),
          .hair = as_text(bald ? Color{0.08f, 0.07f, 0.06f} : hair.scaled(0.9f)),
          .hair_style = bald ? "bald" : hair_style_of(image, hair),
          .facial_hair = beard > 0.22f   ? "beard"
                         : beard > 0.12f ? "goatee"
                                         : "none",
          .top = as_text(shirt),
          .bottom = TROUSERS,
          .accessory = "none"};
}

const Avatar& default_look() {
  static const Avatar LOOK{.base = "Male_Adult_04",
                           .skin = "#8d5524",
                           .hair = "#1b1b1b",
                           .hair_style = "fade",
                           .facial_hair = "none",
                           .top = "#b3121b",
                           .bottom = TROUSERS,
                           .accessory = "none"};
  return LOOK;
}

std::optional<WornLook> load_saved(const Files& files) {
  const auto text = files.read(SAVE_PATH, LARGEST_FILE);
  const auto value = text ? parse_json(*text) : std::nullopt;
  return value ? parse_look(*value) : std::nullopt;
}

bool save(Files& files, const WornLook& look) {
  return ZrvRules::avatar_valid(look) && files.write(SAVE_PATH, to_text(look_record(look)));
}

}  // namespace zrv::ZrvAvatarFromPhoto
