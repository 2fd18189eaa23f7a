#include "client/play/match_view.h"

#include <algorithm>
#include <filesystem>

#include <gtest/gtest.h>

#include "base/files.h"
#include "project_paths.h"
#include "tests/client/play/standard_view.h"

namespace zrv {
namespace {

struct Tier {
  const char* name;
  QualityTier tier;
  int most_draws;
};

class MatchViewGlTest : public testing::TestWithParam<Tier> {};

// What a fault would break: a black or white picture, missing walls, missing people, too many draw calls.
TEST_P(MatchViewGlTest, ShowsTheBlockWithItsFighters) {
  StandardView shown(GetParam().tier);
  ASSERT_TRUE(shown.window) << "Mesa's software OpenGL is missing";
  for (int i = 0; i < 4; ++i) shown.frame();
  const Image picture = shown.window->picture();
  const std::vector<std::uint8_t> file = encode_png(picture);
  write_file(
      std::filesystem::path(ZRV_BUILD_DIR) / "pictures" / (std::string("match-") + GetParam().name + ".png"),
      std::string_view(reinterpret_cast<const char*>(file.data()), file.size()));

  EXPECT_LE(shown.renderer->counters().draws, GetParam().most_draws);
  double sum = 0.0;
  int dark = 0;
  for (int y = 0; y < picture.height; y += 4)
    for (int x = 0; x < picture.width; x += 4) {
      const Color c = picture.color(x, y);
      sum += (c.r + c.g + c.b) / 3.0f;
      dark += c.r + c.g + c.b < 0.05f ? 1 : 0;
    }
  const double samples = picture.width / 4.0 * picture.height / 4.0;
  EXPECT_GT(sum / samples, 0.08);
  EXPECT_LT(sum / samples, 0.6);
  EXPECT_LT(dark / samples, 0.5);

  // Without the fighters the picture differs where they stand.
  shown.view->find("Fighters")->hide();
  shown.frame(0.0);
  const Image empty = shown.window->picture();
  int changed = 0;
  for (std::size_t i = 0; i < picture.pixels.size(); i += 4)
    changed += std::abs(picture.pixels[i] - empty.pixels[i]) > 24 ? 1 : 0;
  EXPECT_GT(changed, 2000);
}

// Phones pay for each draw call.
TEST_P(MatchViewGlTest, TwelveMayShootAtOnce) {
  StandardView shown(GetParam().tier, 320, 180);
  ASSERT_TRUE(shown.window);
  shown.start_fight();
  int most = 0;
  for (int i = 0; i < 30; ++i) {
    shown.frame();
    most = std::max(most, shown.renderer->counters().draws);
  }
  EXPECT_LE(most, GetParam().most_draws);
}

INSTANTIATE_TEST_SUITE_P(Tiers, MatchViewGlTest,
                         testing::Values(Tier{"low", QualityTier::low, 120},
                                         Tier{"medium", QualityTier::medium, 180}),
                         [](const auto& tier) { return tier.param.name; });

}  // namespace
}  // namespace zrv
