// Matches in which everything happens that a match can report, and what is left of them at home.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <malloc.h>

#include <algorithm>
#include <array>
#include <memory>
#include <set>
#include <string>

#include "client/narrator/match_director.h"
#include "client/quality/quality_profiles.h"
#include "engine/scene/light.h"
#include "engine/sound/player.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

// What is seen and heard of it while it lasts.
struct Sight {
  const char* what;
  const char* presenter;
  const char* node;
  const char* light;  // in the node; null for none
  const char* sound;  // in the presenter; null for none
};
// clang-format off
constexpr std::array SIGHTS{
    //    what             presenter      node                light        sound
    Sight{"drive-by",      "CallIns",     "DriveBy*",         "UnderGlow", "Guns"},
    Sight{"homies",        "CallIns",     "HomieRide*",       "Headlight", "Arrive"},
    Sight{"snitch",        "CallIns",     "Ring*",            nullptr,     nullptr},
    Sight{"hero",          "Heroes",      "Hero_*",           nullptr,     "Announcement"},
    Sight{"barrel",        "Environment", "ExplosiveBarrel*", "Warning",   nullptr},
    Sight{"fire",          "Explosives",  "GroundFire*",      nullptr,     nullptr},
    Sight{"fire engine",   "Environment", "FireResponse",     "Light",     "Siren"},
    Sight{"grenade",       "Explosives",  "HeldGrenade*",     "Light",     "grenade_pin"},
    Sight{"bottle",        "Explosives",  "MolotovBottle*",   nullptr,     nullptr},
    Sight{"rocket",        "Explosives",  "Rocket*",          "Flame",     "rocket_launch"},
    Sight{"explosion",     "Explosives",  "Explosion*",       "Flash",     "explosion"},
    Sight{"mounted gun",   "CombatView",  "MountedMg*",       "Light",     "Burst"},
    Sight{"armour",        "CombatView",  "Armor*",           nullptr,     "armor_pickup"},
};
// clang-format on

class EverythingAtOnce : public testing::Test {
 protected:
  ZrvMatch& match() { return game.match(); }
  ZrvActor& join(const char* name, Team team, const Vec3& at) {
    ZrvActor& actor = *match().spawn_human(name, team);
    actor.protection_until = 1'000'000;
    actor.place(at, {}, true);
    return actor;
  }

  // The player and his mates at one end of the street, one foe at a gun and one who dies again and again.
  void play() {
    game.start_alone(Mode::turf);
    if (weak) profiles.apply(*game.app.display().scene().find<Stage>("MatchView"), QualityTier::low, true);
    own = match().get_actor(game.fighter().actor_id);
    own->protection_until = 1'000'000;
    own->place({-25.0, 0.0, 0.0}, {}, true);
    auto* director = game.app.display().scene().find<ZrvMatchDirector>("MatchDirector");
    director->hear(director->banner, [this](const std::string& text, const Color&) { banners.insert(text); });
    gunner = &join("gunner", other_team(own->team), {20.0, 0.0, 0.0});
    call_ins();
    burn();
    watch(0.5);
    shoot();
    pick_up();
    kill();
    watch(4.0);
  }
  void call_in(ZrvActor& caller, CallIn kind) {
    caller.hero_id = "mural";
    caller.streak = 10;
    EXPECT_TRUE(match().call_in(caller, kind));
  }
  void call_ins() {
    call_in(*own, CallIn::snitch);
    call_in(join("driver", own->team, {-30.0, 0.0, 2.0}), CallIn::driveby);
    call_in(join("boss", own->team, {-30.0, 0.0, -2.0}), CallIn::homies);
    call_in(join("fan", own->team, {-28.0, 0.0, 0.0}), CallIn::hero);
  }
  void burn() {
    match().environment_sim.dispatch_chance = 1.0;
    match().fire_sim.ignite({6.5, 0.0, -2.0}, 0, {});
    match().environment_sim.damage_barrel(0, ZrvEnvironmentSim::BARREL_HEALTH - 1, nullptr);
    for (const Throwable kind : {Throwable::grenade, Throwable::molotov}) {
      own->throwable = kind;
      own->grenades = own->free_grenades = own->molotovs = 1;
      own->next_grenade_tick = 0;
      EXPECT_TRUE(match().throw_grenade(*own));
    }
    match().fire_rocket(*own, own->position() + UP * 1.4, match().tick);
  }
  void shoot() {
    EXPECT_TRUE(match().combat.mount(*gunner, 0));
    for (int i = 0; i < 5; ++i) {
      match().combat.fire_turret(*gunner, match().tick);
      watch(0.1);
    }
  }
  void pick_up() {
    for (const Vec3& spot : {match().combat.belt_spots.front(), match().combat.armor_spots.front()}) {
      own->place(spot, {}, true);
      watch(0.2);
    }
    EXPECT_EQ(game.app.input().weapon_slot(), SPECIAL_SLOT) << "the belt gun is in his hands";
    own->place(match().arena.map().zones[0].at, {}, true);
    match().zones[0] = {.capturing_team = own->team, .capture_ticks = ZrvRules::CAPTURE_TICKS - 2};
    watch(0.2);
  }
  void kill() {
    ZrvActor& victim = join("victim", other_team(own->team), {30.0, 0.0, 0.0});
    for (int i = 0; i < 3; ++i) {
      match().respawn(victim);
      victim.protection_until = 0;
      match().apply_damage(victim, 1000, own, Cause::rifle);
      watch(0.1);
    }
  }
  void go_home() {
    game.app.navigator().open("home");
    game.run(5.0, RATE);  // what nobody stopped comes to its end, unless it loops
  }

  void watch(double seconds) {
    for (int i = 0; i < seconds * RATE; ++i) {
      game.frame(RATE);
      look();
    }
  }
  void look() {
    if (weak) measure();
    for (const Sight& sight : SIGHTS) {
      const auto* presenter = game.app.display().scene().find<Node3D>(sight.presenter);
      for (const Node3D* node : presenter->all<Node3D>(sight.node)) {
        if (!node->on_screen()) continue;
        seen.insert(sight.what);
        if (!sight.light) continue;
        for (const Light* light : node->all<Light>(sight.light))
          if (light->on_screen() && light->energy > 0.0f) lit.insert(sight.what);
      }
      if (!sight.sound) continue;
      for (const auto* player : presenter->all<SoundPlayer3D>(std::string(sight.sound) + "*"))
        if (player->voice.playing()) heard.insert(sight.what);
    }
  }

  // What has come small and was given the distance of small things, but is large now.
  void measure() {
    constexpr float LARGE = 5.0f;  // metres
    for (const Visual* node : game.app.display().scene().find("MatchView")->all<Visual>()) {
      if (!node->on_screen() || node->draw_distance != ZrvQualityProfiles::LEAN_SMALL_RANGE) continue;
      const Vec3f size = node->world_transform().box(node->bounds()).size();
      if (std::max({size.x, size.y, size.z}) > LARGE) cut_off.insert(node->name());
    }
  }

  struct Left {
    std::size_t nodes = 0;
    int voices = 0;
    std::size_t bytes = 0;  // of all that is allocated
  };
  Left left() {
    Display& display = game.app.display();
    SoundMixer& mixer = display.sound();
    const auto click = std::make_shared<Sound>();
    click->samples = {0.0f};
    const VoiceId next = mixer.play(click);  // they are numbered
    mixer.stop(next);
    const struct mallinfo2 memory = mallinfo2();
    Left found{.nodes = display.scene().all().size() + display.ui().all().size(),
               .bytes = memory.uordblks + memory.hblkhd};
    for (std::uint32_t id = 1; id < static_cast<std::uint32_t>(next); ++id)
      found.voices += mixer.playing(static_cast<VoiceId>(id)) ? 1 : 0;
    return found;
  }

  static constexpr int RATE = 20;
  TemporaryFolder folder;
  PlayedGame game{folder.path()};
  ZrvActor* own = nullptr;
  ZrvActor* gunner = nullptr;
  std::set<std::string> seen, lit, heard, banners, cut_off;
  bool weak = false;  // a browser at the low tier
  ZrvQualityProfiles profiles;
};

TEST_F(EverythingAtOnce, IsSeenAndHeard) {
  play();
  for (const Sight& sight : SIGHTS) {
    EXPECT_TRUE(seen.contains(sight.what)) << sight.what;
    EXPECT_TRUE(!sight.light || lit.contains(sight.what)) << "the light of " << sight.what;
    EXPECT_TRUE(!sight.sound || heard.contains(sight.what)) << "the sound of " << sight.what;
  }
  for (const char* words :
       {"SNITCH CALLED IN · ENEMIES REVEALED", "HOMIES PULLING UP", "DRIVE-BY ROLLING OUT",
        "YOUR HERO IS ARRIVING · 30 SECONDS", "WE TOOK Market", "TRIPLE KILL"})
    EXPECT_TRUE(banners.contains(words)) << words;
}

TEST_F(EverythingAtOnce, WeakDevicesShowWhatGrowsFromAfar) {
  weak = true;
  play();
  EXPECT_THAT(cut_off, testing::IsEmpty());
}

TEST_F(EverythingAtOnce, LeavesNothingBehind) {
  auto* narrator = game.app.display().scene().find<ZrvNarrator>("Narrator");
  narrator->set_enabled(false);  // he reads another recording each time, and keeps it
  go_home();
  const Left before = left();
  std::array<Left, 6> after;
  for (Left& one : after) {
    play();
    EXPECT_GT(left().nodes, before.nodes + 1000);
    EXPECT_GT(left().voices, before.voices + 5);
    go_home();
    one = left();
    EXPECT_EQ(one.nodes, before.nodes);
    EXPECT_EQ(one.voices, before.voices);
    EXPECT_FALSE(narrator->line_started.heard());
    EXPECT_FALSE(game.app.input().view_mode_changed.heard());
  }
  // Whatever is loaded or made anew in each match is far bigger than what the allocator keeps for itself.
  EXPECT_LT(after[5].bytes, after[1].bytes + 16'000);
}

}  // namespace
}  // namespace zrv
