#include "engine/text/fonts.h"

#include <gtest/gtest.h>

#include "base/resources.h"
#include "engine/text/distance_field.h"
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
      EXPECT_TRUE(wrap != Wrap::smart || line.width <= width) << line.text;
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
  EXPECT_EQ(broken("i WWWWWWW", fonts.width(font, "WWW") - 1, Wrap::smart),
            (Lines{"i", "WW", "WW", "WW", "W"}));
}

TEST_F(FontsTest, SymbolsComeFromOtherFacesWithoutPushingLinesApart) {
  EXPECT_GT(fonts.width(font, "♥"), 5.0f);
  EXPECT_EQ(fonts.line_height(font), 25.0f);
  EXPECT_EQ(fonts.line_height({.size = 18, .line = 26}), 26.0f);
  for (const char32_t letter : std::u32string_view(U"×·…—“”♥✓✕✖◀▲▶↗■▼◆⚠"))
    EXPECT_NE(fonts.glyph(font, letter, 1.0f, 0.0f), nullptr) << static_cast<std::uint32_t>(letter);
}

// A window that is dragged larger asks for every letter in every size on the way.
TEST_F(FontsTest, AFullAtlasBeginsAnew) {
  Fonts own(files);
  const int before = own.atlas_generation();
  for (float size = 100.0f; size < 400.0f && own.atlas_generation() == before; size += 1.0f)
    for (char32_t letter = 'A'; letter <= 'Z'; ++letter)
      ASSERT_NE(own.glyph({.size = size}, letter, 1.0f, 0.0f), nullptr) << size;
  EXPECT_GT(own.atlas_generation(), before);
}

TEST_F(FontsTest, WritesIntoPicturesAndNotBesideThem) {
  Image card(60, 30, 3);
  fonts.write(card, {-10, 25}, "MMMMMMMMMMMM", {.size = 40, .bold = true}, Color::hex(0xff8000));
  int most = 0;
  for (std::size_t i = 0; i < card.pixels.size(); i += 3) {
    most = std::max<int>(most, card.pixels[i]);
    EXPECT_NEAR(card.pixels[i + 1], card.pixels[i] / 2, 2);
  }
  EXPECT_EQ(most, 255);
}

TEST_F(FontsTest, ShortensWithDots) {
  const float room = fonts.width(font, "Nightbus");
  const std::string cut = fonts.shortened(font, "Nightbus Company", room);
  EXPECT_TRUE(cut.ends_with("…"));
  EXPECT_LE(fonts.width(font, cut), room);
  EXPECT_EQ(fonts.shortened(font, "Nightbus", room), "Nightbus");
}

TEST(DistanceField, TellsHowFarTheEdgeIs) {
  Image mask(20, 20, 1);
  for (int y = 0; y < 20; ++y)
    for (int x = 0; x < 20; ++x) *mask.at(x, y) = x < 10 ? 255 : x == 10 ? 64 : 0;
  constexpr int REACH = 8;
  const Image field = distance_field(mask, REACH);
  ASSERT_EQ(field.width, 36);
  // The edge runs a quarter into pixel 10, half a pixel left of whose middle that pixel begins.
  for (const int x : {6, 8, 11, 15}) {
    const float depth = 10.25f - (static_cast<float>(x) + 0.5f);
    EXPECT_NEAR(static_cast<float>(*field.at(x + REACH, 10 + REACH)) / 255.0f, 0.5f + depth / (2 * REACH),
                0.018f)
        << x << ": a quarter of a pixel is as good as it gets";
  }
  EXPECT_EQ(*field.at(35, 18), 0) << "out of reach";
}

float area_of(const std::vector<Vec2f>& polygon) {
  float area = 0.0f;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    const Vec2f &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
    area += 0.5f * (a.x * b.y - a.y * b.x);
  }
  return std::abs(area);
}

TEST(Polygons, AreCutToAConvexOneWhicheverWayRoundBothRun) {
  const std::vector<Vec2f> window{{0, 0}, {10, 0}, {10, 10}, {0, 10}};
  const struct {
    const char* name;
    std::vector<Vec2f> polygon;
    float area;
  } cases[] = {
      {"inside", {{2, 2}, {4, 2}, {4, 4}, {2, 4}}, 4},
      {"around", {{-5, -5}, {15, -5}, {15, 15}, {-5, 15}}, 100},
      {"across a corner", {{5, 5}, {15, 5}, {15, 15}, {5, 15}}, 25},
      {"outside", {{11, 0}, {12, 0}, {12, 5}}, 0},
      {"a notch from the right", {{1, 1}, {20, 1}, {5, 5}, {20, 9}, {1, 9}}, 9 * 8 - 20.0f / 3},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.name);
    const std::vector<Vec2f> polygon(one.polygon.rbegin(), one.polygon.rend());
    EXPECT_NEAR(area_of(cut_to(one.polygon, window)), one.area, 0.01f);
    EXPECT_NEAR(area_of(cut_to(polygon, window)), one.area, 0.01f);
    EXPECT_NEAR(area_of(cut_to(one.polygon, std::vector<Vec2f>(window.rbegin(), window.rend()))), one.area,
                0.01f);
  }
}

TEST(Polygons, AreCutWithoutOverlap) {
  const std::vector<Vec2f> star{{0, -10}, {2, -2},  {10, -2}, {4, 3},    {6, 10},
                                {0, 5},   {-6, 10}, {-4, 3},  {-10, -2}, {-2, -2}};
  float area = 0.0f;
  for (const auto& [a, b, c] : cut_into_triangles(star)) {
    const Vec2f ab = star[b] - star[a], ac = star[c] - star[a];
    area += 0.5f * std::abs(ab.x * ac.y - ab.y * ac.x);
  }
  EXPECT_NEAR(area, area_of(star), 0.01f);
}

}  // namespace
}  // namespace zrv
