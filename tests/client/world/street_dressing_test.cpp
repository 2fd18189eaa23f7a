#include "client/world/street_dressing.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace zrv {
namespace {

using Budget = ZrvStreetDressing::Budget;

TEST(StreetDressing, StaysWithinItsBudget) {
  ZrvStreetDressing dressing;
  const std::string low = dressing.build(QualityTier::low).geometry_signature;
  EXPECT_EQ(dressing.report()->budget, (Budget{240, 3936, 20, 16, 4, 3}));
  const auto& medium = dressing.build(QualityTier::medium);
  EXPECT_EQ(medium.budget, (Budget{280, 4416, 20, 16, 4, 3}));
  EXPECT_NE(medium.geometry_signature, low);
  EXPECT_EQ(ZrvStreetDressing().build(QualityTier::medium).geometry_signature, medium.geometry_signature);
}

TEST(StreetDressing, OptionalPiecesStandLast) {
  ZrvStreetDressing dressing;
  dressing.build(QualityTier::medium);
  const auto facades = dressing.bake_scene()->instance();
  EXPECT_EQ(facades->name(), "ReplacementGroup0");
  const auto groups = facades->all("ReplacementGroup*");
  ASSERT_EQ(groups.size(), 3u) << "below the first";
  std::vector<std::pair<int, std::size_t>> counts;
  for (const Instances* node : groups[1]->all<Instances>())
    counts.emplace_back(*node->tags.get<int>("zrv_low_instance_count"), node->instances.size());
  EXPECT_EQ(counts, (std::vector<std::pair<int, std::size_t>>{{1, 1}, {12, 12}, {14, 14}, {33, 43}}));
}

TEST(StreetDressing, PiecesStandWhereThePlanSays) {
  const auto plan = ZrvStreetDressing::plan(1, QualityTier::medium);
  ASSERT_EQ(plan.size(), 70u);
  EXPECT_EQ(plan.front().kind, "closed_opaque_shell");
  EXPECT_EQ(plan.back().place.origin, Vec3f(3.4f, 2.87f, 0.7f));
  const auto handle = std::ranges::find(plan, "door_handle", &ZrvStreetDressing::Piece::kind);
  EXPECT_LT(glm::distance(handle->place.origin, Vec3f(1.02f, -1.7f, 4.994f)), 1e-5f);
  const auto awning = std::ranges::find(plan, "sloped_awning", &ZrvStreetDressing::Piece::kind);
  EXPECT_LT(awning->place.point({0, 0, 0.5f}).y, awning->place.point({0, 0, -0.5f}).y)
      << "its outer edge hangs lower";
}

}  // namespace
}  // namespace zrv
