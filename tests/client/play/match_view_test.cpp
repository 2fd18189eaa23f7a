#include "client/play/match_view.h"

#include <gtest/gtest.h>

#include "base/resources.h"
#include "engine/scene/scene_tree.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

class MatchViewTest : public testing::Test {
 protected:
  MatchViewTest() { view.add<Camera>("Camera").make_current(); }

  Resources resources = shipped_resources();
  Content content{resources};
  Assets assets{resources};
  ZrvMatch match{content, {}};
  Whereabouts whereabouts{match};
  SceneTree tree;
  MatchView& view = tree.root().add<MatchView>(match, whereabouts, assets);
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

}  // namespace
}  // namespace zrv
