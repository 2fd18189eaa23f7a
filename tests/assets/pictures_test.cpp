#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "base/json.h"
#include "base/resources.h"
#include "engine/resources/image.h"

namespace zrv {
namespace {

Image picture(std::string_view path) {
  const auto file = shipped_resources().read(path);
  EXPECT_TRUE(file) << path;
  if (!file) return {};
  auto image = decode_image({reinterpret_cast<const std::uint8_t*>(file->data()), file->size()}, 4);
  EXPECT_TRUE(image) << path;
  return image.value_or(Image());
}

double alpha(const Image& image, double u, double v) {
  return image.at(int(u * (image.width - 1)), int(v * (image.height - 1)))[3] / 255.0;
}

// Mean difference of neighbouring rows (or columns) on both sides of an edge.
double jump(const Image& image, bool across, int a, int b) {
  const int length = across ? image.height : image.width;
  double sum = 0;
  for (int i = 0; i < length; ++i)
    for (int c = 0; c < 3; ++c) {
      const auto* p = across ? image.at(a, i) : image.at(i, a);
      const auto* q = across ? image.at(b, i) : image.at(i, b);
      sum += std::abs(p[c] - q[c]);
    }
  return sum / length;
}

TEST(Pictures, WallsRepeatWithoutASeam) {
  for (const std::string wall : {"red_brick_03", "concrete_wall_006"})
    for (const std::string map : {"_Diffuse", "_nor_gl", "_Rough"}) {
      SCOPED_TRACE(wall + map);
      const Image image = picture("Art/Block01/Textures/" + wall + map + ".jpg");
      ASSERT_EQ(image.width, 512);
      ASSERT_EQ(image.height, 512);
      for (const bool across : {false, true}) {
        double inside = 0;
        for (int i = 0; i < 511; ++i) inside = std::max(inside, jump(image, across, i, i + 1));
        EXPECT_LE(jump(image, across, 511, 0), 1.3 * inside);
      }
    }
}

TEST(Pictures, EffectsCarryTheirShapeInTheAlpha) {
  const struct {
    const char* name;
    double u, v;  // where it is solid
  } effects[] = {{"glow", 0.5, 0.5},           {"ping_ring", 0.5, 0.075},   {"smoke_puff", 0.5, 0.5},
                 {"muzzle_star_0", 0.5, 0.5},  {"muzzle_star_1", 0.5, 0.5}, {"muzzle_star_2", 0.5, 0.5},
                 {"muzzle_side_0", 0.25, 0.5}, {"muzzle_side_1", 0.25, 0.5}};
  for (const auto& effect : effects) {
    SCOPED_TRACE(effect.name);
    const Image image = picture(std::string("Art/FX/") + effect.name + ".png");
    ASSERT_FALSE(image.empty());
    EXPECT_GT(alpha(image, effect.u, effect.v), 0.5);
    for (const double at : {0.0, 0.25, 0.5, 0.75, 1.0})  // else a square shows
      EXPECT_LT(
          std::max({alpha(image, at, 0), alpha(image, at, 1), alpha(image, 0, at), alpha(image, 1, at)}),
          0.02);
  }
}

// Cards cut a logo out by pixels and cars by texture coordinates: both must hit the same, filled cell.
TEST(Pictures, EveryBrandHasItsLogo) {
  const auto placements = shipped_resources().read_json("Content/brand-placements.json");
  ASSERT_TRUE(placements);
  std::set<std::string> ids;
  for (const Json& brand : field(*placements, "brands")) {
    const std::string id = brand["id"];
    SCOPED_TRACE(id);
    EXPECT_TRUE(ids.insert(id).second);
    const Json &box = brand["ui_logo"], &logo = brand["art"]["logo"], &uv = logo["uv"];
    const Image sheet = picture(logo["sheet"].get<std::string>());
    for (int i = 0; i < 4; ++i)
      EXPECT_DOUBLE_EQ(uv[i].get<double>() * (i % 2 ? sheet.height : sheet.width), box[i].get<double>());
    int solid = 0;
    for (int y = 0; y < box[3]; ++y)
      for (int x = 0; x < box[2]; ++x) solid += sheet.at(int(box[0]) + x, int(box[1]) + y)[3] > 115;
    EXPECT_GT(solid, 0.6 * int(box[2]) * int(box[3]));
    EXPECT_FALSE(brand.contains("url")) << "leads nowhere, or to somebody else";
  }
  for (const Json& id : field(*placements, "driveby")) EXPECT_TRUE(ids.contains(id)) << id;
}

TEST(Pictures, EmblemHasItsProportions) {
  const Image emblem = picture("UI/Brand/brand-emblem.png");
  EXPECT_NEAR(double(emblem.width) / emblem.height, 0.78, 0.005);
}

}  // namespace
}  // namespace zrv
