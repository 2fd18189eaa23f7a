// The paint of guns in the shop's studio, where players compare it with its swatch.
#include "client/shop/cosmetics/studio.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "base/json.h"
#include "sim/rules/cosmetics.h"
#include "tools/gallery/gallery.h"

#include "project_paths.h"

namespace zrv {
namespace {

class PaintTest : public testing::Test {
 protected:
  Image draw(const std::string& skin, const std::string& finish) {
    const auto gallery = Gallery::open({"studio", {.pixels = {480, 480}}}, 1.0f);
    gallery->show({"studio", [&](const GallerySet& set) {
                     auto& studio = set.ui.add<ZrvStudio>("Studio", set.services, catalogue);
                     studio.fill_parent();
                     studio.show(
                         {.model = Model::p_9mm, .skin = skin, .style = {.finish = finish, .tier = 2}});
                   }});
    gallery->draw(ZRV_BUILD_DIR "/pictures/studio_" + skin + "_" + finish + ".png");
    return gallery->window().picture();
  }

  // Draws the gun in that skin and returns its pixels, which differ from those of a black one, dark ones
  // first.
  std::vector<Color> paint(const std::string& skin, const std::string& finish) {
    const Image shown = draw(skin, finish);
    std::vector<Color> found;
    for (int y = 0; y < shown.height; ++y)
      for (int x = 0; x < shown.width; ++x) {
        const Color c = shown.color(x, y), other = black.color(x, y);
        if (std::abs(c.r - other.r) + std::abs(c.g - other.g) + std::abs(c.b - other.b) > 0.25f)
          found.push_back(c);
      }
    std::ranges::sort(found, {}, light);
    return found;
  }
  static const Color& usual(const std::vector<Color>& all) { return all[all.size() / 2]; }
  static const Color& shining(const std::vector<Color>& all) { return all[all.size() * 19 / 20]; }
  static float light(const Color& c) { return 0.3f * c.r + 0.59f * c.g + 0.11f * c.b; }

  const Resources files = shipped_resources();
  const ZrvCosmetics catalogue{files};
  const Image black = draw("skin_all_woven", "matte");
};

TEST_F(PaintTest, IsThatOfItsSwatch) {
  for (const std::string skin : {"skin_p_9mm_mint", "skin_s_pump_fireplug"}) {
    const Color swatch =
        *color_from(read_text(field(field(*catalogue.item(skin)->source, "skin"), "tint")).value_or(""));
    const Color seen = usual(paint(skin, "satin"));
    EXPECT_NEAR(seen.r, swatch.r, 0.12f) << skin;
    EXPECT_NEAR(seen.g, swatch.g, 0.12f) << skin;
    EXPECT_NEAR(seen.b, swatch.b, 0.12f) << skin;
  }
}

TEST_F(PaintTest, ShowsItsFinish) {
  constexpr const char* RED = "skin_s_pump_fireplug";
  const std::vector<Color> matte = paint(RED, "matte"), satin = paint(RED, "satin"),
                           glossy = paint(RED, "glossy");
  EXPECT_GT(light(usual(satin)), light(usual(matte)) + 0.08f) << "a haze of the lamps";
  EXPECT_GT(light(shining(glossy)), light(shining(satin)) + 0.15f) << "the lamps themselves";
}

}  // namespace
}  // namespace zrv
