// What a client takes from its server, and what it doesn't: each case spoils or changes one value.
#include <gtest/gtest.h>

#include "base/json.h"
#include "sim/wire/checks.h"
#include "tests/sim/shipped_content.h"
#include "tests/sim/wire/busy_snapshot.h"

namespace zrv {
namespace {

// One edit to a packet that was sound before it, with the verdict expected afterwards.
struct Change {
  // A JSON pointer, such as /zones/0/owner for the owner of the first zone.
  const char* path;
  const char* value;  // JSON text; null removes the member, or a list's last entry
  // Refusal is the default, so rows that must pass have to say true.
  bool sound = false;
};

// Takes the packet by value, so an edit never reaches the next row. When a list entry is removed,
// the index in the path isn't used: the last entry goes, so such a path should name the last one.
bool accepted(Json packet, const Change& change) {
  const Json::json_pointer path(change.path);
  // The object or list that holds the edited value; it is needed for removals, which have to be
  // made on the holder.
  Json& owner = packet[path.parent_pointer()];
  // Assigning through a pointer creates what is missing: /unknown becomes a new member, and an
  // index beyond the end of a list lengthens it. That is how rows such as /heavy/h/16 test the
  // length of a list.
  if (change.value)
    packet[path] = *parse_json(change.value);
  else if (owner.is_array())
    owner.erase(owner.size() - 1);
  else
    owner.erase(path.back());
  return parse_snapshot(packet, MATCH_ID, shipped_content()).has_value();
}

// Applies each change to a fresh copy of the snapshot's packet and compares the verdict with the
// row's.
void check(const Snapshot& snapshot, std::initializer_list<Change> changes) {
  const Json packet = *parse_json(packet_text(snapshot));
  // The unchanged packet has to pass first, otherwise a refusal below could have some other cause
  // than the change.
  ASSERT_TRUE(parse_snapshot(packet, MATCH_ID, shipped_content()));
  for (const Change& change : changes)
    EXPECT_EQ(accepted(packet, change), change.sound)
        << change.path << " = " << (change.value ? change.value : "nothing");
}

// Write, read and write again must give the same text. The third snapshot has nothing but its
// match id, to cover the defaults.
TEST(ParseSnapshot, WhatIsReadIsWhatWasWritten) {
  for (const Snapshot& snapshot : {usual_snapshot(), busy_snapshot(), Snapshot{.match_id = MATCH_ID}}) {
    // A copy, because the elements of the braced list are const.
    Snapshot sent = snapshot;
    // Completes the bare snapshot before it is sent. A packet with a barrel missing is refused, so
    // there have to be four.
    sent.environment.barrels.resize(4);
    // A map and the two teams' snitch entries are filled in only where they are empty, so the
    // usual and the busy snapshot keep their own.
    if (sent.map.empty()) sent.map = "block";
    if (sent.snitch.empty()) sent.snitch = {{Side(Team::red), 0}, {Side(Team::blue), 0}};
    const std::string text = packet_text(sent);
    const auto read = parse_snapshot(*parse_json(text), MATCH_ID, shipped_content());
    ASSERT_TRUE(read);
    // Comparing texts covers just what travels; a field that the writer leaves out can't fail
    // here.
    EXPECT_EQ(packet_text(*read), text);
  }
}

// A whole number may be written with an empty fraction: 123456.0 passes, 123456.5 and the quoted
// number don't. A missing map passes but a misspelt one doesn't, and case counts, as "Block"
// shows. There have to be three zones, so both the empty list and the one cut to two are refused.
// An unknown member at the top level is ignored.
TEST(ParseSnapshot, ChecksTheMatch) {
  check(usual_snapshot(), {
                              {"/match_id", R"("another")"},
                              {"/match_id", nullptr},
                              {"/phase", R"("over")"},
                              {"/tick", "123456.0", true},
                              {"/tick", "123456.5"},
                              {"/tick", R"("123456")"},
                              {"/tick", "4294967295"},  // sums of ticks must fit
                              {"/red_score", "-1"},
                              {"/zones", "[]"},
                              {"/zones/2", nullptr},
                              {"/zones/0/owner", R"("green")"},
                              {"/zones/0/capture_ticks", "151"},
                              {"/zones/0/contested", "0"},
                              {"/mode", R"("race")"},
                              {"/mode", "0"},
                              {"/map", R"("Block")"},
                              {"/map", R"("mall")", true},
                              {"/map", nullptr, true},
                              {"/powerups", "16"},
                              {"/rpg", "[0,1,1]"},
                              {"/rpg", "[2]"},
                              {"/unknown", "{}", true},
                          });
}

// Some rows depend on values that the change leaves alone. Health 0 and alive false are each
// refused by themselves, as health and alive have to agree. The same cosmetic passes for actor 0
// and not for actor 7, which may go without a player_id but may not stop being a bot. A sequence
// runs from -1 to 4294967295, the largest 32-bit unsigned number, and kills may be missing but not
// 0.5.
TEST(ParseSnapshot, ChecksWhoIsThere) {
  check(usual_snapshot(), {
                              {"/actors", "{}"},
                              {"/actors/0", "7"},
                              {"/actors/1/actor_id", "1"},
                              {"/actors/1/actor_id", "0"},
                              {"/actors/1/life_id", "0"},
                              {"/actors/1/tick", "123457"},
                              {"/actors/1/spawn_tick", "123457"},
                              {"/actors/1/team", R"("none")"},
                              {"/actors/0/player_id", R"("somebody")"},
                              {"/actors/0/player_id", R"("6f1c2a34-9b1d-4c55-8e21-000000000002")"},
                              {"/actors/7/player_id", nullptr, true},
                              {"/actors/7/is_bot", "false"},
                              {"/actors/0/equipped_cosmetic_id", R"("city_legend")", true},
                              {"/actors/0/equipped_cosmetic_id", R"("city_clown")"},
                              {"/actors/7/equipped_cosmetic_id", R"("city_legend")"},
                              {"/actors/0/position/1", "10001"},
                              {"/actors/0/velocity", "[0,0]"},
                              {"/actors/0/yaw", "3.2"},
                              {"/actors/0/pitch", "1.5"},
                              {"/actors/0/grounded", "1"},
                              {"/actors/0/health", "125", true},
                              {"/actors/0/health", "126"},
                              {"/actors/0/health", "0"},
                              {"/actors/0/alive", "false"},
                              {"/actors/0/sequence", "-1", true},
                              {"/actors/0/sequence", "-2"},
                              {"/actors/0/sequence", "4294967295", true},
                              {"/actors/0/kills", nullptr, true},
                              {"/actors/0/kills", "0.5"},
                              {"/actors/0/captures", "501"},
                              {"/actors/0/streak_used", "16"},
                          });
}

// What is carried has to fit together: another weapon_id is refused while the slot stays the same,
// and a rifle magazine passes where a pistol's doesn't. Limits are tested on both sides where a
// row pair allows it, such as ammo 30 and 31 or grenades 5 and 6. Times are bounded from above:
// shoes_until may be 125256, which is 1800 ticks after 123456, and not one more. An empty
// phone_call passes, an empty model doesn't.
TEST(ParseSnapshot, ChecksWhatFightersCarry) {
  check(usual_snapshot(), {
                              {"/actors/0/weapon_slot", "3"},
                              {"/actors/0/weapon_id", R"("sidearm")"},
                              {"/actors/0/ammo", "30", true},
                              {"/actors/0/ammo", "31"},
                              {"/actors/0/model", R"("p_9mm")"},
                              {"/actors/0/model", R"("")"},
                              {"/actors/0/mag", R"("mag_ext_rifle")", true},
                              {"/actors/0/mag", R"("mag_ext_pistol")"},
                              {"/actors/0/offhand_ammo", "3"},
                              {"/actors/0/dual_until", "123457"},
                              {"/actors/0/dual_until", "123456", true},
                              {"/actors/0/offhand_reload_until", "9"},
                              {"/actors/0/grenades", "5", true},
                              {"/actors/0/grenades", "6"},
                              {"/actors/0/molotovs", "3"},
                              {"/actors/0/throwable", "2"},
                              {"/actors/0/armor", "1001"},
                              {"/actors/0/phone_call", R"("")", true},
                              {"/actors/0/phone_call", R"("taxi")"},
                              {"/actors/0/hero_id", R"("mural")", true},
                              {"/actors/0/hero_id", R"("nobody")"},
                              {"/actors/0/shoes_until", "125256", true},
                              {"/actors/0/shoes_until", "125257"},
                              {"/actors/0/lace_until", "123502"},
                              {"/actors/0/cv", "2", true},
                              {"/actors/0/cv", "514"},
                              {"/actors/0/cv", "1"},
                          });
}

// A name may have 16 characters but not 17 and not none. Characters are counted, not bytes: the
// accented name with two emoji takes more than 16 bytes in UTF-8 and passes. The packed texts need
// their full number of parts, eight for an avatar and four for cos, so a text one part short is
// refused.
TEST(ParseSnapshot, ChecksLooks) {
  check(usual_snapshot(), {
                              {"/actors/0/name", R"("Sixteen letters!")", true},
                              {"/actors/0/name", R"("Seventeen letters")"},
                              {"/actors/0/name", R"("ääääääääääääää😀😀")", true},
                              {"/actors/0/name", R"("")"},
                              {"/actors/0/avatar", R"("0|000000|000000|0|0|000000|000000|0")", true},
                              {"/actors/0/avatar", R"("0|000000|000000|0|0|000000|000000")"},
                              {"/actors/0/skin", "0", true},
                              {"/actors/0/skin", "9999"},
                              {"/actors/0/skf", "5"},
                              {"/actors/0/cos", R"("-1|-1|-1|-1")", true},
                              {"/actors/0/cos", R"("-1|-1|-1")"},
                          });
  // What skf may be depends on the rest of the fighter, so it is tried on the busy snapshot too:
  // 23 passes there, while 24 and 8 are refused.
  check(busy_snapshot(), {{"/actors/0/skf", "23", true}, {"/actors/0/skf", "24"}, {"/actors/0/skf", "8"}});
}

// A snitch key is a team's name or "a" with a fighter's id, so a3 passes and b3 doesn't; the s of
// a fire follows the same pattern, and "a" without a number is refused. A direction may be
// slightly off one in size, as -0.9995 is, but 0.99 is too far off. Points in heavy/d have three
// numbers and entries in heavy/x four. A grenade without k passes.
TEST(ParseSnapshot, ChecksWhatMoves) {
  check(busy_snapshot(), {
                             {"/snitch", R"({"a3":5})", true},
                             {"/snitch", R"({"b3":5})"},
                             {"/snitch", R"({"red":-1})"},
                             {"/drivebys/0/direction", "-0.9995", true},
                             {"/drivebys/0/direction", "0.99"},
                             {"/drivebys/0/lane", "40.5"},
                             {"/drivebys/0/team", R"("none")"},
                             {"/grenades/0/k", nullptr, true},
                             {"/grenades/0/k", "2"},
                             {"/grenades/0/id", "0"},
                             {"/grenades/24", R"({"k":0,"id":1,"p":[0,0,0],"t":1})"},
                             {"/heavy/h", nullptr},
                             {"/heavy/h/16", "0"},
                             {"/heavy/h/0", "-1001"},
                             {"/heavy/d/0", "[0,0,0,0]"},
                             {"/heavy/d/0", "[0,-1001,0]"},
                             {"/heavy/x", "[[0,0,0]]"},
                             {"/heavy/x", "[[0,0,0,0]]", true},
                             {"/fires/0/id", "101"},
                             {"/fires/0/t", "123757"},
                             {"/fires/0/s", R"("a7")", true},
                             {"/fires/0/s", R"("a")"},
                             {"/fires/0/o", "-1"},
                         });
}

// The environment may be missing as a whole, but once it is there it has to be complete: dropping
// one barrel is refused. A barrel is a pair, so one number or three are refused, and 81 is too
// much for its first. An empty truck object passes and null doesn't. The yaw of -3.15 lies just
// beyond minus pi. A third person on the truck is refused, though that entry is well formed.
TEST(ParseSnapshot, ChecksTheEnvironment) {
  check(busy_snapshot(), {
                             {"/environment", nullptr, true},
                             {"/environment/barrels/3", nullptr},
                             {"/environment/barrels/0", "[81,0]"},
                             {"/environment/barrels/0", "[80]"},
                             {"/environment/barrels/0", "[80,0,0]"},
                             {"/environment/barrels/0", "[80,123517]"},
                             {"/environment/truck", "{}", true},
                             {"/environment/truck", "null"},
                             {"/environment/truck/phase", R"("park")"},
                             {"/environment/truck/yaw", "-3.15"},
                             {"/environment/truck/until", "124357"},
                             {"/environment/truck/target", "0"},
                             {"/environment/truck/people/1/id", "1"},
                             {"/environment/truck/people/2", R"({"id":3,"p":[0,0,0],"health":1})"},
                         });
}

// Unlike the top level of the packet, a hero's record takes no unknown member. Keys of
// hero_fallbacks are actor ids in plain decimal: "1" passes, and "01" is refused so that one actor
// can't be written in two ways. The list behind a key may be empty, but may not name a hero twice
// or name an unknown one.
TEST(ParseSnapshot, ChecksHeroes) {
  check(busy_snapshot(), {
                             {"/heroes/0/extra", "1"},
                             {"/heroes/0/owner", "2"},
                             {"/heroes/0/id", "2"},
                             {"/heroes/0/hero", R"("nobody")"},
                             {"/heroes/0/end", "124255"},
                             {"/heroes/0/attack", "123457"},
                             {"/heroes/0/yaw", "3.2"},
                             {"/hero_fallbacks", R"({"1":[]})", true},
                             {"/hero_fallbacks", R"({"01":[]})"},
                             {"/hero_fallbacks", R"({"0":[]})"},
                             {"/hero_fallbacks", R"({"77":[]})"},
                             {"/hero_fallbacks", R"({"1":["mural","mural"]})"},
                             {"/hero_fallbacks", R"({"1":["nobody"]})"},
                         });
}

// The busy snapshot passes in the tests above, so one more actor is what gets it refused.
TEST(ParseSnapshot, CountsTheActors) {
  Snapshot snapshot = busy_snapshot();
  // The standard allows pushing back an element of the same vector, even when the storage moves.
  snapshot.actors.push_back(snapshot.actors.back());
  // Gives the copy an id of its own, so that it isn't refused merely for repeating one.
  snapshot.actors.back().actor_id = 104;
  EXPECT_FALSE(parse_snapshot(*parse_json(packet_text(snapshot)), MATCH_ID, shipped_content()));
}

// In Free For All everybody may have called a snitch and a car.
TEST(ParseSnapshot, AllowsMoreCallInsWhereEverybodyIsASide) {
  // The usual snapshot is enlarged once and then sent in each mode, so the mode is the only
  // difference between the packets.
  Snapshot snapshot = usual_snapshot();
  // Id and owner both run from 1 to 8, so no car shares its id or its caller with another.
  for (int id = 1; id <= 8; ++id) snapshot.drivebys.push_back({.id = id, .owner = id});
  // Adds twenty fighters' entries to those already there, so the list is far longer than two teams
  // need.
  for (int id = 1; id <= 20; ++id) snapshot.snitch.emplace_back(Side::of_fighter(id), 9);
  for (const Mode mode : ZrvModes::IDS) {
    snapshot.mode = mode;
    const auto read = parse_snapshot(*parse_json(packet_text(snapshot)), MATCH_ID, shipped_content());
    // Accepted in ffa and refused in the other modes; the mode's text tells which one failed.
    EXPECT_EQ(read.has_value(), mode == Mode::ffa) << text(mode);
  }
}

}  // namespace
}  // namespace zrv
