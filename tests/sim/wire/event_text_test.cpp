// What travels when something happens in a match, key by key.
#include <gtest/gtest.h>

#include "sim/wire/events.h"

namespace zrv {
namespace {

// One row of the table: the value handed to the writer and the rest of the JSON object expected
// from it, up to its closing brace. The name is shown when a row fails.
struct Case {
  const char* name;
  // Holds one event kind at a time, and the writer takes the "kind" member from it.
  EventDetails details;
  std::string_view text;  // after the first two members, which all kinds share
};

// clang-format off
const Case CASES[] = {
    {"shot", ShotEvent{3, 7, Cause::close, Hand::left, {1.23456, 1.35, -2}, {0, 0.5, 9}, {5, 5}},
     R"("actor_id":3,"shot_sequence":7,"tick":90,"kind":"shot","weapon_id":"close","hand":1,)"
     R"("origin":[1.23456,1.35,-2],"impact":[0,0.5,9],"hits":[5,5]})"},
    {"mounted_shot", ShotEvent{3, 8, Cause::mounted, Hand::right, {1, 2, 3}, {4, 5, 6}, {}},
     R"("actor_id":3,"shot_sequence":8,"tick":90,"kind":"shot","weapon_id":"mounted",)"
     R"("origin":[1,2,3],"impact":[4,5,6],"hits":[]})"},
    {"kill", KillEvent{0, 4, Cause::grenade, 2},
     R"("kind":"kill","tick":90,"killer":0,"victim":4,"cause":"grenade","streak":2})"},
    {"capture", CaptureEvent{2, Team::blue, Team::none},
     R"("kind":"capture","zone":2,"team":"blue","previous":"none","tick":90})"},
    {"call_in", CallInEvent{CallIn::driveby, Team::red, 5, 144},
     R"("kind":"call_in","call":"driveby","team":"red","actor_id":5,"tick":90,"starts":144})"},
    {"throw", ThrowEvent{Throwable::molotov, 5, 12}, R"("kind":"throw","item":1,"actor_id":5,"tick":90})"},
    {"explosion", ExplosionEvent{Cause::barrel, {1.25, 0, -3}, 0},
     R"("kind":"explosion","cause":"barrel","position":[1.25,0,-3],"tick":90,"owner":0})"},
    {"rocket", RocketEvent{6, Hand::right, {1, 1, 1}, {2, 2, 2}},
     R"("kind":"rocket","actor_id":6,"hand":0,"origin":[1,1,1],"impact":[2,2,2],"tick":90})"},
    {"pickup", PickupEvent{PickupEvent::Item::shoes, 6, 3},
     R"("kind":"pickup","item":"shoes","actor_id":6,"spot":3,"tick":90})"},
    {"heavy", HeavyEvent{HeavyEvent::Action::drop, 6, -1},
     R"("kind":"heavy","action":"drop","actor_id":6,"spot":-1,"tick":90})"},
    {"brox_points", BroxPointsEvent{6, 250, 2},
     R"("kind":"brox_points","actor_id":6,"points":250,"reason":"firefighter","tick":90})"},
    {"hero", HeroEvent{6, "mural", 2, AttackStyle::blast, {1, 2, 3}, {4, 5, 6}},
     R"("tick":90,"kind":"hero","actor_id":6,"hero":"mural","summon":2,"style":"blast",)"
     R"("origin":[1,2,3],"impact":[4,5,6]})"},
};
// clang-format on

TEST(EventText, HasTheMembersOfItsKindInTheirOrder) {
  // Not all that is set has to travel. The mounted shot is given a hand but its text has none, and
  // the 12 of the throw shows up nowhere.
  for (const Case& row : CASES) {
    JsonText out;
    // The tick is fixed here, so the 90 in each row's text comes from this call and not from the
    // row.
    write_event({.event_id = "m:1", .match_id = "m", .tick = 90, .details = row.details}, out);
    // Whole texts are compared, so key order, number format and missing spaces count. A shot has
    // its tick before its kind, a capture has it last; swapping two members in the writer fails
    // the row even though the JSON would mean the same.
    EXPECT_EQ(out.text(), R"({"event_id":"m:1","match_id":"m",)" + std::string(row.text)) << row.name;
  }
}

}  // namespace
}  // namespace zrv
