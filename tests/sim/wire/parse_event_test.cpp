/*
 * Turns events into JSON with write_event and reads them back with parse_event, one at a time, or
 * parse_events, as a list. A shared table of sound events feeds the tests: they first have to
 * survive the round trip unchanged, then copies with one value replaced have to be refused. The
 * list test goes further and checks which spoiled kinds are merely dropped and which make the
 * whole batch unsound. The limits come from the shipped content, so a change there can move what
 * is accepted here.
 */
#include <gtest/gtest.h>

#include "base/json.h"
#include "sim/wire/checks.h"
#include "tests/sim/shipped_content.h"

namespace zrv {
namespace {

// Records are written with this id and read against it, so a record that names another match is
// refused.
constexpr const char* MATCH = "m";

// Each entry must be accepted as it stands, or the refusals below would prove nothing. The first
// shot carries nine hits, the most that pass: the list of ten is refused. It is also the sound
// record that the batch test takes by its index 0, so keep a sound shot in front.
const EventDetails SOUND[] = {
    ShotEvent{3, 7, Cause::close, Hand::left, {1.23456, 1.35, -2}, {0, 0.5, 9}, {5, 5, 5, 5, 5, 5, 5, 5, 5}},
    ShotEvent{3, 7, Cause::mounted, Hand::right, {1, 2, 3}, {4, 5, 6}, {}},
    KillEvent{0, 4, Cause::grenade, 2},
    CaptureEvent{2, Team::blue, Team::none},
    CallInEvent{CallIn::driveby, Team::red, 5, 144},
    ThrowEvent{Throwable::molotov, 5},
    ExplosionEvent{Cause::barrel, {1.25, 0, -3}, 0},
    RocketEvent{6, Hand::right, {1, 1, 1}, {2, 2, 2}},
    PickupEvent{PickupEvent::Item::shoes, 6, 3},
    PickupEvent{PickupEvent::Item::rpg, 6, 1},
    HeavyEvent{HeavyEvent::Action::drop, 6, -1},
    BroxPointsEvent{6, 250},
    HeroEvent{6, "mural", 2, AttackStyle::blast, {1, 2, 3}, {4, 5, 6}},
};

// The event id ends in 3:7 to agree with actor 3 and shot_sequence 7 of the shots in the table; a
// shot with the id m:3:8 is refused. The parsed text is dereferenced unchecked, so the writer has
// to produce valid JSON.
Json record_of(const EventDetails& details) {
  JsonText out;
  write_event({.event_id = "m:3:7", .match_id = MATCH, .tick = 90, .details = details}, out);
  return *parse_json(out.text());
}

bool accepted(const Json& record) {
  return parse_event(record, MATCH, shipped_content()).has_value();
}

TEST(ParseEvent, WhatIsReadIsWhatWasWritten) {
  for (const EventDetails& details : SOUND) {
    const Json record = record_of(details);
    const auto event = parse_event(record, MATCH, shipped_content());
    // Stops the test here on a refusal, as the event is dereferenced below.
    ASSERT_TRUE(event) << record;
    JsonText out;
    write_event(*event, out);
    // Events are compared by the text they write, which needs no comparison of the event types
    // themselves.
    EXPECT_EQ(out.text(), to_text(record));
  }
}

// Each row replaces one member in every table entry of its kind, so a shot row has to be refused
// for the close shot and for the mounted one. A row whose kind isn't in the table would check
// nothing and still pass.
TEST(ParseEvent, OneWrongValueSpoilsIt) {
  const struct {
    const char *kind, *key, *value;
  } cases[] = {
      {"shot", "match_id", R"("other")"},
      {"shot", "event_id", R"("m:3:8")"},
      {"shot", "actor_id", "0"},
      {"shot", "shot_sequence", "0"},
      {"shot", "tick", "-1"},
      {"shot", "weapon_id", R"("grenade")"},
      {"shot", "hand", "2"},
      {"shot", "origin", "[0,0]"},
      {"shot", "hits", "[1,2,3,4,5,6,7,8,9,10]"},
      {"shot", "hits", "[0]"},
      {"shot", "hits", "null"},
      {"kill", "victim", "0"},
      {"kill", "cause", R"("driveby_crush")"},
      {"kill", "hand", "2"},
      {"capture", "zone", "3"},
      {"capture", "team", R"("none")"},
      {"capture", "previous", R"("green")"},
      {"call_in", "call", R"("")"},
      {"call_in", "team", R"("none")"},
      {"call_in", "starts", "1.5"},
      {"throw", "item", "2"},
      {"explosion", "cause", R"("molotov")"},
      {"explosion", "owner", "-1"},
      {"rocket", "impact", "[0,0,20000]"},
      {"pickup", "spot", "4"},
      {"pickup", "item", R"("armor")"},
      {"heavy", "action", R"("kick")"},
      {"heavy", "spot", "65"},
      {"heavy", "spot", "-2"},
      {"brox_points", "points", "200"},
      {"brox_points", "reason", R"("luck")"},
      {"hero", "hero", R"("nobody")"},
      {"hero", "style", R"("dance")"},
      {"hero", "summon", "0"},
      {"hero", "kind", R"("heroine")"},
      {"hero", "kind", "null"},
  };
  for (const auto& row : cases) {
    for (const EventDetails& details : SOUND) {
      Json record = record_of(details);
      // Has to come before the change, because some rows replace the kind itself.
      if (record["kind"] != row.kind) continue;
      // Assigning also adds a member that isn't there: a kill has no hand, so that row shows that
      // a foreign member is refused.
      record[row.key] = *parse_json(row.value);
      EXPECT_FALSE(accepted(record)) << record;
    }
  }
}

// The spot's range depends on the item: spot 2 is refused for an rpg, yet the same spot passes
// once the item is dual.
TEST(ParseEvent, AnItemLiesOnItsOwnSpots) {
  Json record = record_of(PickupEvent{PickupEvent::Item::rpg, 6, 1});
  record["spot"] = 2;
  EXPECT_FALSE(accepted(record));
  record["item"] = "dual";
  EXPECT_TRUE(accepted(record));
}

// A spoiled kill, call_in or capture is left out and the batch stays sound. A spoiled explosion
// makes it unsound, and only one of the two shots around it is returned.
TEST(ParseEvent, TheGameCanDoWithoutSomeKinds) {
  const Json shot = record_of(SOUND[0]);
  // Puts text where a number belongs, which breaks any kind in the same way.
  const auto spoiled = [](const EventDetails& details) {
    Json record = record_of(details);
    record["tick"] = "soon";
    return record;
  };
  const struct {
    const char* name;
    Json list;
    // How many events must come back, which can be fewer than the list holds even when the batch
    // is sound.
    std::size_t events;
    bool sound;
  } cases[] = {
      {"all", Json::array({shot, shot}), 2, true},
      {"kill", Json::array({shot, spoiled(KillEvent{.victim = 1}), shot}), 2, true},
      {"call_in", Json::array({spoiled(CallInEvent{.actor_id = 1}), shot}), 1, true},
      {"capture", Json::array({spoiled(CaptureEvent{}), shot}), 1, true},
      {"explosion", Json::array({shot, spoiled(ExplosionEvent{}), shot}), 1, false},
      {"no_record", Json::array({3}), 0, false},
      {"no_list", shot, 0, false},
      {"most", Json(32, shot), 32, true},
      {"too_many", Json(33, shot), 0, false},
  };
  // The limit is 32 records: 33 sound ones give no event at all, not the first 32. Repeated
  // records are kept, as the same shot counts 32 times.
  for (const auto& row : cases) {
    const EventBatch batch = parse_events(row.list, MATCH, shipped_content());
    EXPECT_EQ(batch.events.size(), row.events) << row.name;
    EXPECT_EQ(batch.sound, row.sound) << row.name;
  }
}

// Values of the wrong JSON type, and an object without members, are refused and must not throw.
TEST(ParseEvent, OnlyRecordsAreEvents) {
  for (const char* text : {"null", "[]", "{}", "3", R"("kill")"}) EXPECT_FALSE(accepted(*parse_json(text)));
}

}  // namespace
}  // namespace zrv
