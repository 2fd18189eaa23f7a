#include "client/world/zone_presenter.h"

#include <gtest/gtest.h>

#include "client/menu/colors.h"
#include "engine/scene/scene_tree.h"
#include "sim/match/match.h"
#include "tests/client/services.h"

namespace zrv {
namespace {

using ZrvHudWidgets::BLUE, ZrvHudWidgets::RED;

class ZoneView : public testing::Test {
 protected:
  TestServices services;
  Content content{services.files};
  ZrvMatch match{content, {}};
  SceneTree tree;
  ZrvZonePresenter& shown = tree.root().add<ZrvZonePresenter>(services.all, match);
  const Instances::Instance& disc = shown.at<Instances>("Discs")->instances[1];
  const MeshNode& ring = *shown.all<MeshNode>("Ring*")[1];

  void show(const ZoneState& zone) {
    match.zones[1] = zone;
    tree.frame(0.0);
  }
  // Until the pulse is at its strongest.
  void wait_for_pulse() { tree.frame(0.16 * PI / 2.0); }
};

TEST_F(ZoneView, MarksStandAtTheMapsZones) {
  EXPECT_EQ(glm::distance(disc.transform.origin, Vec3f(match.arena.map().zones[1].at)), 0.03f);
  EXPECT_EQ(shown.all<Text3D>()[1]->text, match.arena.map().zone_title(1));
}

TEST_F(ZoneView, ColoursAndHeightTellWhoHoldsItAndWhoTakesIt) {
  wait_for_pulse();
  constexpr Color NEUTRAL{0.95f, 0.95f, 0.9f};
  const struct {
    const char* what;
    ZoneState zone;
    Color color;
    float disc_alpha, height;
  } CASES[] = {
      {"nobody's", {}, NEUTRAL, 0.10f, 1.0f},
      {"held", {.owner = Team::red}, RED, 0.22f, 1.0f},
      {"half taken",
       {.owner = Team::red, .capturing_team = Team::blue, .capture_ticks = 75},
       BLUE,
       0.30f,
       4.0f},
      {"fought for", {.contested = true}, Color{}, 0.18f, 1.0f},
  };
  for (const auto& c : CASES) {
    show(c.zone);
    EXPECT_NEAR(disc.color.r, c.color.r, 0.01f) << c.what;
    EXPECT_NEAR(disc.color.b, c.color.b, 0.01f) << c.what;
    EXPECT_NEAR(disc.color.a, c.disc_alpha, 0.005f) << c.what;
    EXPECT_FLOAT_EQ(ring.transform.scale().y, c.height) << c.what;
  }
}

}  // namespace
}  // namespace zrv
