#include "client/play/match_view.h"

#include <gtest/gtest.h>

#include "base/resources.h"
#include "engine/scene/scene_tree.h"

namespace zrv {
namespace {

class MatchViewTest : public testing::Test {
 protected:
  MatchViewTest() { view.add<Camera>("Camera").make_current(); }

  Resources resources = shipped_resources();
  Content content{resources};
  Assets assets{resources};
  ZrvMatch match{content, {}};
  SceneTree tree;
  MatchView& view = tree.root().add<MatchView>(match, assets);
};

// A body that came in during a frame's steps has no place and no pose yet.
TEST_F(MatchViewTest, NewFightersAreSeenWhereTheyStandAndNeverAtRest) {
  for (int i = 0; i < 3; ++i) {
    match.spawn_human("fighter-" + std::to_string(i), Team::red)->place({10.0 + i, 0.0, 40.0}, {}, true);
    for (int frame = 0; frame < 2; ++frame) {
      tree.frame(1.0 / 60.0);
      for (const auto* body : view.all<ZrvCharacterPresentation>()) {
        if (!body->shown()) continue;
        EXPECT_FLOAT_EQ(body->world_position().z, 40.0f);
        const auto* skeleton = body->find<Skeleton>("GeneralSkeleton");
        ASSERT_TRUE(skeleton);
        const int arm = skeleton->bone("LeftUpperArm");
        const Quat rest = skeleton->bones().list[static_cast<std::size_t>(arm)].rest.rotation;
        EXPECT_LT(std::abs(glm::dot(skeleton->pose(arm).rotation, rest)), 0.99f);
      }
    }
    EXPECT_TRUE(view.all<ZrvCharacterPresentation>().back()->shown());
  }
}

TEST_F(MatchViewTest, BodiesGlideEvenlyWhenFramesDontDivideTicks) {
  constexpr double FRAME = 1.0 / 75.0, SPEED = 6.0;
  ZrvActor& runner = *match.spawn_human("runner", Team::red);
  std::vector<float> places;
  for (int frame = 0; frame < 90; ++frame) {
    match.tick = static_cast<int>(frame * FRAME * ZrvRules::HZ);
    runner.place({0.0, 0.0, match.tick * ZrvRules::TICK_SECONDS * SPEED}, {}, true);
    tree.frame(FRAME);
    places.push_back(view.all<ZrvCharacterPresentation>().at(0)->world_position().z);
  }
  for (std::size_t i = 30; i < places.size(); ++i)
    EXPECT_NEAR(places[i] - places[i - 1], FRAME * SPEED, 0.01) << "frame " << i;
}

}  // namespace
}  // namespace zrv
