#include "engine/ui/fonts.h"

#include <gtest/gtest.h>

#include "base/resources.h"
#include "engine/ui/polygons.h"

namespace zrv {
namespace {

struct FontsTest : testing::Test {
  Resources files = shipped_resources();
  Fonts fonts{files};
  Font font{.size = 18};

  std::vector<std::string> broken(std::string_view text, float width, Wrap wrap) {
    std::vector<std::string> result;
    for (const TextLine& line : fonts.lines(font, text, width, wrap)) {
      result.emplace_back(line.text);
      EXPECT_NEAR(line.width, fonts.width(font, line.text), 0.01f);
    }
    return result;
  }
};

TEST_F(FontsTest, LinesBreakBetweenWords) {
  using Lines = std::vector<std::string>;
  const float narrow = fonts.width(font, "hold the ");
  EXPECT_EQ(broken("hold the corner now", narrow, Wrap::words), (Lines{"hold the", "corner", "now"}));
  EXPECT_EQ(broken("hold\nthe corner", 1000, Wrap::words), (Lines{"hold", "the corner"}));
  EXPECT_EQ(broken("hold the corner", narrow, Wrap::none), (Lines{"hold the corner"}));
  EXPECT_EQ(broken("", 10, Wrap::words), (Lines{""}));
  EXPECT_EQ(broken("Donaudampfschiff", narrow, Wrap::words).size(), 1u);
  EXPECT_GT(broken("Donaudampfschiff", narrow, Wrap::smart).size(), 1u);
}

TEST_F(FontsTest, SymbolsComeFromOtherFacesWithoutPushingLinesApart) {
  EXPECT_GT(fonts.width(font, "♥"), 5.0f);
  EXPECT_EQ(fonts.line_height(font), 25.0f);
  EXPECT_EQ(fonts.line_height({.size = 18, .line = 26}), 26.0f);
  for (const char32_t letter : std::u32string_view(U"×·…—“”♥✓✕✖◀▲▶↗■▼◆⚠"))
    EXPECT_NE(fonts.glyph(font, letter, 1.0f, 0.0f), nullptr) << static_cast<std::uint32_t>(letter);
}

TEST_F(FontsTest, ShortensWithDots) {
  const float room = fonts.width(font, "Nightbus");
  const std::string cut = fonts.shortened(font, "Nightbus Company", room);
  EXPECT_TRUE(cut.ends_with("…"));
  EXPECT_LE(fonts.width(font, cut), room);
  EXPECT_EQ(fonts.shortened(font, "Nightbus", room), "Nightbus");
}

TEST(Polygons, AreCutWithoutOverlap) {
  const std::vector<Vec2f> star{{0, -10}, {2, -2},  {10, -2}, {4, 3},    {6, 10},
                                {0, 5},   {-6, 10}, {-4, 3},  {-10, -2}, {-2, -2}};
  float area = 0.0f, whole = 0.0f;
  for (const auto& [a, b, c] : cut_into_triangles(star)) {
    const Vec2f ab = star[b] - star[a], ac = star[c] - star[a];
    area += std::abs(ab.x * ac.y - ab.y * ac.x);
  }
  for (std::size_t i = 0; i < star.size(); ++i) {
    const Vec2f &a = star[i], &b = star[(i + 1) % star.size()];
    whole += a.x * b.y - a.y * b.x;
  }
  EXPECT_NEAR(area, std::abs(whole), 0.01f);
}

}  // namespace
}  // namespace zrv
