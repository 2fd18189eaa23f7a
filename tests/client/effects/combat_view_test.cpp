// Heavy weapons, as the player of a running match sees and hears them.
#include "client/effects/combat_view.h"

#include <gtest/gtest.h>

#include "client/effects/throw_preview.h"
#include "client/hud/banner.h"
#include "client/weapons/heavy_models.h"
#include "engine/anim/skeleton.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/text3d.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

class CombatView : public testing::Test {
 protected:
  explicit CombatView(const PresentationValues& settings = {}) : game(saved(settings)) {
    game.start_alone();
    game.run(0.1);
    shown = game.app.display().scene().find<ZrvCombatView>("CombatView");
    gun = shown->find<Node3D>("MountedMg");
  }
  ZrvActor& own() { return *game.match().get_actor(game.fighter().actor_id); }
  ZrvCombatSim::Turret& turret() { return game.match().combat.turrets.front(); }
  void stand(const Vec3& at, double yaw) {
    own().place(at, {}, true);
    game.app.input().set_view(yaw, 0.0);
    game.run(0.1);
  }
  void mount() {
    stand(ZrvHeavy::seat(turret().at, turret().yaw), turret().yaw);
    game.tap('E');
    game.run(0.1);
    ASSERT_EQ(own().mounted, 0);
  }
  // The loudest that the view was pushed in so many seconds.
  float shaken(double seconds) {
    float most = 0.0f;
    for (int i = 0; i < seconds * 60; ++i) {
      game.frame();
      most = std::max(most, glm::length(game.app.display().scene().find<Camera>("Camera")->view_offset));
    }
    return most;
  }
  bool roars() {
    const auto* voice = shown->find<SoundPlayer3D>("Burst");
    return voice && voice->voice.playing();
  }
  std::string_view banner() { return game.app.display().ui().find<ZrvHudWidgets::Banner>("Banner")->text(); }

  TemporaryFolder folder;
  PlayedGame game;
  ZrvCombatView* shown = nullptr;
  Node3D* gun = nullptr;

 private:
  // The folder of a player who has chosen them.
  std::filesystem::path saved(const PresentationValues& settings) {
    Files files(folder.path());
    static_cast<void>(ZrvPresentationPreferences(files).apply_and_save(settings));
    return folder.path();
  }
};

struct StillCombatView : CombatView {
  StillCombatView() : CombatView({.ui = {.reduced_motion = true}}) {}
};

TEST_F(CombatView, AMountedGunFollowsTheViewRoarsAndGlows) {
  const MaterialPtr& cold = ZrvWeaponVisuals::heavy_material(ZrvWeaponVisuals::HeavyPaint::steel);
  EXPECT_TRUE(gun->at("Label")->shown());
  mount();
  EXPECT_FALSE(gun->at("Label")->shown());
  game.turn({-200.0f, 40.0f});
  game.frame();
  const Vec3f barrel = -glm::normalize(gun->at<Node3D>("Yaw/Gun")->world_transform().basis[2]);
  EXPECT_GT(glm::dot(barrel, game.app.display().scene().find<Camera>("Camera")->forward()), 0.9999f);

  game.mouse(MouseButton::left);
  EXPECT_GT(shaken(0.2), 0.001f);
  EXPECT_TRUE(roars());
  turret().heat = 0.9 * ZrvHeavy::MOUNTED.overheat;
  game.run(1.0);
  EXPECT_TRUE(turret().locked);
  EXPECT_FALSE(roars()) << "too hot to fire";
  const auto steel = [&] {
    for (const MeshNode* part : gun->at("Yaw/Gun")->all<MeshNode>())
      if (part->material->emission_energy != 1.0f) return part->material;
    return MaterialPtr();
  };
  ASSERT_TRUE(steel());
  EXPECT_GT(steel()->emission_energy, 1.5f);
  EXPECT_EQ(cold->emission, (Color{0.0f, 0.0f, 0.0f})) << "others stay cold";

  game.mouse(MouseButton::left, false);
  game.tap('E');
  game.run(2.0);
  EXPECT_TRUE(gun->at("Label")->shown());
  EXPECT_EQ(steel()->emission_energy, 0.0f);
  EXPECT_EQ(shaken(0.1), 0.0f);
}

TEST_F(CombatView, TheGunnersHandsStayAtTheGun) {
  mount();
  const auto* body = game.app.display().scene().find<Node3D>("CharacterPresentation");
  ASSERT_TRUE(body);
  EXPECT_TRUE(body->on_screen()) << "he sees his own hands";
  const auto* skeleton = body->find<Skeleton>("GeneralSkeleton");
  game.turn({-150.0f, 30.0f});
  game.frame();
  const auto* held = gun->at<Node3D>("Yaw/Gun");
  const Vec3f hand =
      skeleton->world_transform().point(skeleton->global_pose(skeleton->bone("LeftHand")).origin);
  EXPECT_LT(glm::distance(hand, held->world_transform().point(ZrvWeaponVisuals::LEFT_HANDLE)), 0.12f);
  game.run(0.3);
  game.tap('E');
  game.run(0.1);
  EXPECT_FALSE(body->on_screen());
}

TEST_F(CombatView, TheModelStandsWhereTheMatchHasItsShieldAndMuzzle) {
  const auto& at = turret();
  const auto far = [](const Vec3f& a, const Vec3& b) { return glm::distance(a, Vec3f(b)); };
  EXPECT_LT(far(gun->at<Node3D>("Yaw/Plate")->world_position(), ZrvHeavy::plate_center(at.at, at.yaw)),
            0.01f);
  EXPECT_LT(far(gun->at<Node3D>("Yaw/Gun/Muzzle")->world_position(), ZrvHeavy::muzzle(at.at, at.yaw, 0.0)),
            0.05f);
}

TEST_F(CombatView, GunsOfTheArsenalComeAndGo) {
  const auto guns = [&] { return shown->find("MountedGuns")->children().size(); };
  const std::size_t authored = guns();
  stand({-10.0, 0.0, 0.0}, 0.0);
  for (int i = 0; i < ZrvHeavy::MAX_SPAWNED_TURRETS + 1; ++i) {
    stand({-10.0 + 4.0 * i, 0.0, 0.0}, 0.0);
    ASSERT_TRUE(game.match().spawn_weapon("mounted_mg"));
    game.run(0.1);
  }
  ASSERT_EQ(guns(), authored + ZrvHeavy::MAX_SPAWNED_TURRETS);
  const auto* last = dynamic_cast<Node3D*>(shown->find("MountedGuns")->children().back().get());
  EXPECT_LT(glm::distance(last->world_position(), Vec3f(game.match().combat.turrets.back().at)), 0.01f);
}

TEST_F(CombatView, ABeltGunIsTakenAndDropped) {
  const auto lying = [&] {
    int count = 0;
    for (const Node3D* pickup : shown->all<Node3D>("BeltMgPickup*")) count += pickup->shown() ? 1 : 0;
    return count;
  };
  const int before = lying();
  ASSERT_GT(before, 0);
  stand(game.match().combat.belt_spots.front(), 0.0);
  EXPECT_EQ(lying(), before - 1);
  EXPECT_EQ(game.app.input().weapon_slot(), SPECIAL_SLOT);
  game.run(0.7);  // the words with which the match began are read before
  EXPECT_EQ(banner(), "BELT-FED MG · +50 ARMOR +25 HP");
  game.tap('E');
  game.run(0.1);
  EXPECT_EQ(lying(), before);
  EXPECT_EQ(game.app.input().weapon_slot(), RIFLE_SLOT);
}

TEST_F(CombatView, TheArcEndsWhereTheGrenadeWillLie) {
  const auto* ring = shown->find<MeshNode>("GrenadeLanding");
  stand({-20.0, 0.0, 0.0}, -PI / 2.0);
  EXPECT_FALSE(ring->on_screen());
  game.key('G');
  game.run(0.2);
  ASSERT_TRUE(ring->on_screen());
  EXPECT_GT(shown->find<Instances>("GrenadeArc")->instances.size(), 10u);
  const Vec3f expected = ring->world_position();
  game.key('G', false);
  game.run(0.1);
  EXPECT_FALSE(ring->on_screen());
  Vec3 last(0.0);
  while (!game.match().grenades_live.empty()) {
    last = game.match().grenades_live.front().flight.position;
    game.frame();
  }
  EXPECT_LT(flat_distance(last, Vec3(expected)), 1.0);

  own().grenades = 0;
  game.key('G');
  game.run(0.1);
  EXPECT_FALSE(ring->on_screen()) << "nothing left to throw";
}

TEST_F(StillCombatView, ReducedMotionShakesNothing) {
  mount();
  game.mouse(MouseButton::left);
  EXPECT_EQ(shaken(0.5), 0.0f);
  EXPECT_TRUE(roars());
}

}  // namespace
}  // namespace zrv
