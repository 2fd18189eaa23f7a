// What travels of a match twenty times a second, key by key.
#include <gtest/gtest.h>

#include "sim/wire/snapshot.h"

namespace zrv {
namespace {

// The result is a run of members without the outer braces, so it isn't a JSON document by itself;
// the expected texts below start straight at "match_id".
std::string text_of(const Snapshot& snapshot) {
  JsonText out;
  write_snapshot(snapshot, out);
  return out.take();
}

// The whole text is compared, so a new, missing or moved member fails here. Empty lists and
// objects are written out, as are three zones that nobody set.
TEST(SnapshotText, OfAnEmptyMatchHasEveryMember) {
  // Sets the values whose expected text isn't empty, such as the map and the barrels. Of heavy, h,
  // b and a are written though empty, while d and x are left out.
  const Snapshot snapshot{.match_id = "m",
                          .snitch = {{Side(Team::red), 0}, {Side(Team::blue), 0}},
                          .rpg = {0, 1},
                          .map = "block",
                          .environment = {.barrels = {{80, 0}, {20, 75}}}};
  const std::string zone = R"({"owner":"none","capturing_team":"none","capture_ticks":0,"contested":false})";
  EXPECT_EQ(
      text_of(snapshot),
      R"("match_id":"m","tick":0,"phase":"warmup","active_ticks":0,"red_score":0,"blue_score":0,"zones":[)" +
          zone + "," + zone + "," + zone +
          R"(],"actors":[],"snitch":{"red":0,"blue":0},"drivebys":[],"grenades":[],"rpg":[0,1],)"
          R"("mode":"turf","map":"block","heavy":{"h":[],"b":[],"a":[]},"powerups":0,"fires":[],)"
          R"("environment":{"barrels":[[80,0],[20,75]],"truck":{}},"heroes":[],"hero_fallbacks":{})");
}

// A fighter has members that are always written and others that appear only when there is
// something to say. The same fighter is written twice, without and with the second sort.
TEST(SnapshotText, OfAFighterLeavesOutWhatIsUsual) {
  const ActorState plain{.actor_id = 3,
                         .spawn_tick = 10,
                         .tick = 40,
                         .position = {1.5, 0, -2.125},
                         .grounded = true,
                         .health = 100,
                         .alive = true,
                         .protection_until = 70,
                         .yaw = -3.1415,
                         .ammo = 30};
  // The members every fighter has, in order, with defaults such as life_id 1 and sequence -1
  // included. The closing brace is left off, so that it can be added directly or after further
  // members.
  const std::string always =
      R"("actors":[{"actor_id":3,"life_id":1,"spawn_tick":10,"tick":40,"player_id":"","team":"red",)"
      R"("is_bot":false,"position":[1.5,0,-2.125],"velocity":[0,0,0],"grounded":true,"health":100,"alive":true,)"
      R"("protection_until":70,"yaw":-3.1415,"pitch":0,"ammo":30,"weapon_id":"rifle","weapon_slot":1,)"
      R"("shot_sequence":0,"sequence":-1,"kills":0,"deaths":0)";
  // The "}]" right after the last usual member proves that nothing else was written for this
  // fighter.
  EXPECT_NE(text_of({.actors = {plain}}).find(always + "}]"), std::string::npos);

  // Zero isn't what leaves a member out: offhand_ammo, grenades, cook and skin are set to 0 and
  // still travel. The two offhand and model values come out as number and name, following the
  // usual members.
  ActorState busy = plain;
  busy.dual_until = 90;
  busy.offhand_ammo = 0;
  busy.phone_call = CallIn::homies;
  busy.model = Model::r_m4;
  busy.grenades = 0;
  busy.cook = 0;
  busy.skin = 0;
  busy.name = "Okapi";
  EXPECT_NE(text_of({.actors = {busy}})
                .find(always + R"(,"dual_until":90,"offhand_ammo":0,"phone_call":"homies","model":"r_m4",)"
                               R"("grenades":0,"cook":0,"skin":0,"name":"Okapi"}])"),
            std::string::npos);
}

// Fills the parts that are empty in the first test. Each is looked for by itself, so the order
// among them isn't checked here.
TEST(SnapshotText, OfEverythingElseThatMoves) {
  Snapshot snapshot;
  // A side is written as its key: a team by name and fighter 5 as "a5".
  snapshot.snitch = {{Side(Team::red), 0}, {Side(Team::blue), 9}, {Side::of_fighter(5), 7}};
  snapshot.drivebys = {{1, Team::blue, 5, -3, 1, 54, 629}};
  snapshot.grenades = {{Throwable::molotov, 4, {0.25, 1, 2}, 99}};
  // With entries in them, d and x do travel. An entry of x is a point and a number, flattened to
  // four numbers: {1, 0, 2} and 0.5 become [1,0,2,0.5].
  snapshot.heavy = {.h = {-150, 0}, .d = {{1, 0.1, 2}}, .x = {{{1, 0, 2}, 0.5}}};
  // Fighter 0 is a side like others and is written "a0"; the owner 0 is written too.
  snapshot.fires = {{3, {1, 0, 2}, 300, 0, Side::of_fighter(0)}};
  // A truck that is set writes its members even at their defaults, where an unset one writes {}.
  snapshot.environment.truck = EnvironmentState::Truck{.phase = TruckPhase::board, .people = {{1, {}, 60}}};
  snapshot.heroes = {{1, 5, Team::red, "mural", {1, 0, 1}, {}, 0.5, 54, 954, 0, {1, 1, 1}}};
  // Actor ids become text, as JSON keys have to be, and an empty list is kept as [].
  snapshot.hero_fallbacks = {{5, {"mural", "ashline"}}, {6, {}}};
  const std::string text = text_of(snapshot);
  // Most parts end in the comma or bracket that follows them, so a member added at the end of an
  // object is noticed.
  for (
      const std::string_view part : {
          R"("snitch":{"red":0,"blue":9,"a5":7},)",
          R"("drivebys":[{"id":1,"team":"blue","owner":5,"lane":-3,"direction":1,"start_tick":54,"end_tick":629}],)",
          R"("grenades":[{"k":1,"id":4,"p":[0.25,1,2],"t":99}],)",
          R"("heavy":{"h":[-150,0],"b":[],"a":[],"d":[[1,0.1,2]],"x":[[1,0,2,0.5]]},)",
          R"("fires":[{"id":3,"p":[1,0,2],"t":300,"o":0,"s":"a0"}],)",
          R"("truck":{"p":[0,0,0],"yaw":0,"phase":"board","until":0,"target":0,"people":[{"id":1,"p":[0,0,0],"health":60}]})",
          R"("heroes":[{"id":1,"owner":5,"team":"red","hero":"mural","p":[1,0,1],"v":[0,0,0],"yaw":0.5,"start":54,"end":954,"attack":0,"aim":[1,1,1]}],)",
          R"("hero_fallbacks":{"5":["mural","ashline"],"6":[]})",
      })
    EXPECT_NE(text.find(part), std::string::npos) << part << "\n" << text;
}

}  // namespace
}  // namespace zrv
