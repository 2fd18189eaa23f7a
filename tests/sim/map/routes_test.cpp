#include "sim/map/routes.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/json.h"

namespace zrv {
namespace {

using testing::ElementsAre;

constexpr Vec2 HALF{48.0, 34.0};

Json node(int id, double x, double z = 0.0, double y = 0.0) {
  return {{"id", id}, {"position", {x, y, z}}};
}

Json graph(const Json& nodes, const Json& edges) {
  return {{"schema_version", 1}, {"nodes", nodes}, {"edges", edges}};
}

TEST(Routes, RefusedFilesSayWhy) {
  const Json line{node(0, 0), node(1, 1), node(2, 2)}, joined{{0, 1}, {1, 2}};
  Json many = Json::array();
  for (int i = 0; i < 513; ++i) many.push_back(node(i, 0));
  const auto with = [&](const Json& fourth) {
    Json nodes = line;
    nodes.push_back(fourth);
    return graph(nodes, {{0, 1}, {1, 2}, {2, 3}});
  };
  const struct {
    Json file;
    const char* message;
  } cases[] = {
      {Json(), "Invalid authored bot route graph"},
      {graph(many, Json::array()), "Invalid authored bot route graph"},
      {with(node(2, 3)), "Invalid authored bot waypoint"},
      {with(node(512, 3)), "Invalid authored bot waypoint"},
      {with(node(3, 3, 0, 41)), "Authored bot waypoint outside arena bounds"},
      {with(node(3, 47.01)), "Authored bot waypoint outside arena bounds"},
      {with(node(3, 3, -33.01)), "Authored bot waypoint outside arena bounds"},
      {graph(line, {{0, 1}, {1, 1}}), "Invalid authored bot route edge"},
      {graph(line, {{0, 1}, {1, 3}}), "Invalid authored bot route edge"},
      {graph({node(0, 0), node(1, 1)}, Json{{0, 1}}), "Empty authored bot graph"},
      {graph(line, Json{{0, 1}}), "Disconnected authored bot waypoint"},
      {with(node(3, 47, 33, 40)), ""},
  };
  for (const auto& c : cases)
    EXPECT_EQ(RouteGraph::parse(c.file, HALF).code(), c.message) << to_text(c.file).substr(0, 200);
}

// A square with a way around that has fewer nodes but is longer.
TEST(Routes, TakesTheShortestWay) {
  const Json file = graph({node(7, 0, 0), node(3, 10, 0), node(5, 10, 10), node(9, 0, 30), node(1, 5, 5)},
                          {{7, 3}, {3, 5}, {7, 9}, {9, 5}, {1, 7}});
  const auto routes = RouteGraph::parse(file, HALF);
  ASSERT_TRUE(routes);
  EXPECT_THAT(routes->ids(), ElementsAre(1, 3, 5, 7, 9));
  EXPECT_THAT(routes->neighbours(7), ElementsAre(1, 3, 9));
  EXPECT_THAT(routes->path(7, 5), ElementsAre(Vec3{0, 0, 0}, Vec3{10, 0, 0}, Vec3{10, 0, 10}));
  EXPECT_THAT(routes->path(5, 7), ElementsAre(Vec3{10, 0, 10}, Vec3{10, 0, 0}, Vec3{0, 0, 0}));
  EXPECT_THAT(routes->path(9, 9), ElementsAre(Vec3{0, 0, 30}));
  EXPECT_TRUE(routes->path(7, 2).empty());
  EXPECT_TRUE(routes->path(-1, 7).empty());
}

std::vector<int> nodes_near(const RouteGraph& routes, const Vec3& at, int avoid = -1,
                            std::size_t most = RouteGraph::MAX_NODES) {
  std::vector<int> ids;
  for (const auto& near : routes.nearest_nodes(at, avoid, most)) ids.push_back(near.node);
  return ids;
}

TEST(Routes, LooksAroundBeforeItLooksFar) {
  Json nodes = Json::array(), edges = Json::array();
  for (int i = 0; i < 7; ++i) nodes.push_back(node(i, i));
  nodes.push_back(node(7, 40));
  for (int i = 0; i < 7; ++i) edges.push_back({i, i + 1});
  const auto routes = RouteGraph::parse(graph(nodes, edges), HALF);
  ASSERT_TRUE(routes);
  EXPECT_THAT(nodes_near(*routes, {2.1, 0, 0}), ElementsAre(2, 3, 1, 4, 0, 5, 6));
  EXPECT_THAT(nodes_near(*routes, {2.5, 0, 0}, 2), ElementsAre(3, 1, 4, 0, 5, 6));
  EXPECT_THAT(nodes_near(*routes, {2.5, 0, 0}, 2, 3), ElementsAre(3, 1, 4));
  // Too few are left nearby: now the far one counts, too.
  EXPECT_THAT(nodes_near(*routes, {-47, 0, 0}), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7));
  EXPECT_EQ(routes->closest({30, 0, 0}), 7);
  EXPECT_EQ(routes->closest({0.5, 0, 0}), 0);
  EXPECT_EQ(RouteGraph().closest({0, 0, 0}), -1);
}

}  // namespace
}  // namespace zrv
