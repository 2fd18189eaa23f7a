#include "client/menu/brands.h"

#include <gtest/gtest.h>

#include "base/features.h"
#include "tests/sim/resource_folder.h"

namespace zrv {
namespace {

TEST(SafeDestination, LeadsOnlyToNamedHosts) {
  const std::string start = "https://a.example/";
  const struct {
    std::string url;
    bool safe;
  } cases[] = {
      {start, true},
      {"https://sub-1.A.example", true},
      {"https://a.example?q=b@c:1", true},
      {"https://a.example#ümlaut", true},
      {start + std::string(2048 - start.size(), 'x'), true},
      {start + std::string(2049 - start.size(), 'x'), false},
      {"", false},
      {"https://", false},
      {"HTTPS://a.example", false},
      {"http://a.example", false},
      {"https://a.example/a b", false},
      {"https://a.example/\t", false},
      {"https://a.example\\b", false},
      {"https://me@a.example", false},
      {"https://a.example:443/", false},
      {"https://localhost/", false},
      {"https://-a.example", false},
      {"https://a.example.", false},
      {"https://a..example", false},
      {"https://a_b.example", false},
      {"https://ä.example", false},
  };
  for (const auto& c : cases) EXPECT_EQ(safe_destination(c.url), c.safe ? c.url : "") << c.url;
}

TEST(BrandCatalogue, KeepsWhatCanBeShown) {
  ResourceFolder folder;
  const auto ids = [&](const Features& features = {}) {
    const BrandCatalogue brands(folder.resources(), features);
    std::string all;
    for (const Brand& brand : brands.all()) all += brand.id + " ";
    return all;
  };
  EXPECT_EQ(ids(), "") << "no file";
  folder.write("Content/brand-placements.json", R"({"brands": [
    {"id": "a", "name": "A", "slogan": "Yes.", "url": "https://a.example/", "ui_logo": [0, 192, 64, 32]},
    {"id": "nameless", "name": "", "ui_logo": []}, {"id": "plain", "name": "Plain"}, 7,
    {"id": "b", "name": "B", "url": "http://b.example/", "ui_logo": [1, "x"]}]})");
  EXPECT_EQ(ids(), "a b ");
  EXPECT_EQ(ids({.brox_demo = true}), "");
  const BrandCatalogue brands(folder.resources(), {});
  EXPECT_EQ(brands.find("a")->ui_logo, (Rect{{0, 192}, {64, 32}}));
  EXPECT_EQ(brands.find("a")->url, "https://a.example/");
  EXPECT_EQ(brands.find("b")->url, "");
  EXPECT_EQ(brands.find("nameless"), nullptr);
}

TEST(BrandCatalogue, CarsTakeTheirLogosInTurnAlsoInTheDemo) {
  ResourceFolder folder;
  const auto sheets = [&](const char* picks) {
    folder.write("Content/brand-placements.json", R"({"brands": [
      {"id": "a", "art": {"logo": {"sheet": "a.png", "uv": [0, 0.5, 0.25, 0.5]}}},
      {"id": "b", "art": {"logo": {"sheet": "missing.png", "uv": [0, 0, 1, 1]}}},
      {"id": "c", "art": {"logo": {"sheet": "c.png", "uv": [0, 0, 1, 1]}}}, 7])" +
                                                      std::string(picks) + "}");
    const BrandCatalogue brands(folder.resources(), {.brox_demo = true});
    std::string all;
    for (int turn = 0; turn < 4; ++turn) {
      const BrandLogo* logo = brands.car_wrap(turn);
      all += logo ? logo->sheet + " " : "- ";
    }
    return all;
  };
  folder.write("a.png", "");
  folder.write("c.png", "");
  EXPECT_EQ(sheets(""), "a.png - c.png - ");
  EXPECT_EQ(sheets(R"(, "driveby": [])"), "a.png - c.png - ");
  EXPECT_EQ(sheets(R"(, "driveby": ["c", "a", "x"])"), "c.png a.png - c.png ");
  folder.write("Content/brand-placements.json", R"({"brands": []})");
  EXPECT_EQ(BrandCatalogue(folder.resources(), {}).car_wrap(3), nullptr);
}

}  // namespace
}  // namespace zrv
