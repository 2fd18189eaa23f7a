#include "sim/map/cover_map.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/json.h"

namespace zrv {
namespace {

Json point(int id, double x, double z, double y = 0.0) {
  return {{"id", id},   {"p", {x, y, z}},       {"f", {0, -1}},
          {"h", "low"}, {"peek", Json{"over"}}, {"links", Json::array()}};
}

Json cover(const Json& points) {
  return {{"schema_version", 1}, {"points", points}};
}

TEST(CoverMap, NamesTheFirstFault) {
  const Json two{point(0, 0, 0), point(1, 5, 0)};
  const auto changed = [&](const char* key, const char* value) {
    Json points = two;
    points[1][key] = *parse_json(value);
    return cover(points);
  };
  Json many = Json::array();
  for (int i = 0; i < 257; ++i) many.push_back(point(i, i, 0));
  const struct {
    Json file;
    const char* error;
  } cases[] = {
      {Json(), "schema"},
      {cover(Json::array()), "count"},
      {cover(many), "count"},
      {changed("id", "2"), "point 1"},
      {changed("f", "[0, 1.05]"), "point 1"},
      {changed("h", R"("middle")"), "point 1"},
      {changed("links", "null"), "point 1"},
      {changed("peek", "[]"), "peek 1"},
      {changed("peek", R"(["under"])"), "peek 1"},
      {changed("links", "[1]"), "link 1"},
      {changed("links", "[2]"), "link 1"},
  };
  for (const auto& c : cases) {
    std::string error;
    EXPECT_FALSE(ZrvCoverMap::parse(c.file, error));
    EXPECT_EQ(error, c.error);
  }
  std::string error;
  const auto map = ZrvCoverMap::parse(changed("n", "512"), error);  // an unknown entry is none
  ASSERT_TRUE(map);
  EXPECT_EQ(map->point(1).entry, -1);
}

TEST(CoverMap, FindsThePointAtOnesFeet) {
  std::string error;
  const auto map = ZrvCoverMap::parse(cover({point(0, 3.9, 0), point(1, 4.3, 0), point(2, 4.3, 0, 3),
                                             point(3, -8.2, -8.2), point(4, 4.3, 0)}),
                                      error);
  ASSERT_TRUE(map) << error;
  const struct {
    Vec3 at;
    double radius;
    int found;
  } cases[] = {{{4.05, 0, 0}, 0.9, 0},   {{4.15, 0, 0}, 0.9, 1},  {{4.3, 2.5, 0}, 0.9, 2},
               {{4.3, 1.5, 0}, 0.9, -1}, {{-8, 0, -7.5}, 0.9, 3}, {{5.2, 0, 0}, 0.9, -1},
               {{5.19, 0, 0}, 0.9, 1},   {{-2, 0, -2}, 9.0, 0},   {{-4, 0, -4}, 9.0, 3}};
  for (const auto& c : cases) EXPECT_EQ(map->nearest(c.at, c.radius), c.found) << c.at.x << " " << c.at.y;
  EXPECT_THAT(map->near({4.1, 0, 0}, 1.0), testing::UnorderedElementsAre(0, 1, 2, 4));
}

TEST(CoverMap, ShieldsAgainstWhatItFaces) {
  std::string error;
  const auto map = ZrvCoverMap::parse(cover(Json::array({point(0, 0, 0)})), error);
  ASSERT_TRUE(map) << error;
  EXPECT_EQ(map->left_of(0), (Vec3{-1, 0, 0}));
  EXPECT_TRUE(map->shields(0, {0, 9, -5}));
  EXPECT_TRUE(map->shields(0, {4.8, 0, -1}));
  EXPECT_FALSE(map->shields(0, {5, 0, -1}));
  EXPECT_FALSE(map->shields(0, {0, 0, 5}));
  EXPECT_FALSE(map->shields(0, {0, 0, -0.09}));
}

}  // namespace
}  // namespace zrv
