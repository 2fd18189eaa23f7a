#include "net/messages.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "sim/rules/command.h"
#include "sim/wire/events.h"
#include "sim/wire/snapshot.h"
#include "tests/sim/wire/busy_snapshot.h"

namespace zrv {
namespace {

using namespace messages;

Json read(const Packet& packet) {
  return parse_json(packet.text).value();
}

TEST(Messages, EachKindTravelsInItsOwnWay) {
  const std::string match = "0f8fad5b-d9cb-469f-a165-70867728950e";
  const struct {
    Packet packet;
    const char* text;  // null: checked elsewhere
    bool reliable;
    int channel;
  } cases[] = {
      {admission({"t\"1", 1, "ab"}),
       R"({"kind":"admission","ticket":"t\"1","protocol_version":1,"content_hash":"ab"})", true, 0},
      {admitted({3, match}), nullptr, true, 0},
      {rejected("seat_conflict"), R"({"kind":"rejected","code":"seat_conflict"})", true, 0},
      {rejected("forbidden", "played_elsewhere"),
       R"({"kind":"rejected","code":"forbidden","reason":"played_elsewhere"})", true, 0},
      {clock_ping(4294967295), R"({"kind":"clock_ping","nonce":4294967295})", false, 1},
      {clock_pong({7, match, 120}), nullptr, false, 1},
      {command(ZrvRules::command(5, 6)), nullptr, false, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.packet.text);
    if (c.text) {
      EXPECT_EQ(c.packet.text, c.text);
    }
    EXPECT_EQ(c.packet.reliable, c.reliable);
    EXPECT_EQ(c.packet.channel, c.channel);
    EXPECT_FALSE(c.packet.snapshot);
    EXPECT_TRUE(kind(read(c.packet)));
  }
  EXPECT_EQ(parse_admitted(read(admitted({3, match})))->match_id, match);
  EXPECT_EQ(parse_clock_pong(read(clock_pong({7, match, 120})))->server_tick, 120);
  const Packet sent = command(ZrvRules::command(5, 6));
  EXPECT_EQ(ZrvRules::parse_command(field(read(sent), "command")), ZrvRules::command(5, 6));
  EXPECT_EQ(read_command(sent.text), ZrvRules::command(5, 6));
  EXPECT_FALSE(read_command(clock_ping(7).text));
  EXPECT_FALSE(kind(Json{{"kind", "hello"}}) || kind(Json{{"kind", 1}}) || kind(Json::object()));
}

TEST(Messages, TicketsAreCountedInCharacters) {
  const auto ticket = [](const Json& value) { return parse_admission(Json{{"ticket", value}}); };
  std::string wide;
  for (int i = 0; i < 256; ++i) wide += "é";
  EXPECT_TRUE(ticket(std::string(256, 'x')));
  EXPECT_FALSE(ticket(std::string(257, 'x')));
  EXPECT_TRUE(ticket(wide));
  EXPECT_FALSE(ticket(wide + "x"));
  EXPECT_FALSE(ticket(5));
  const auto empty = parse_admission(Json{{"protocol_version", "one"}, {"content_hash", 7}});
  ASSERT_TRUE(empty);
  EXPECT_EQ(empty->ticket + empty->content_hash, "");
  EXPECT_EQ(empty->protocol_version, 0);
}

TEST(Messages, WholeNumbersMayBeWrittenAsReals) {
  const struct {
    Json nonce;
    bool accepted;
  } cases[] = {{1, true},    {7.0, true},  {4294967295, true}, {0, false},   {-1, false},
               {2.5, false}, {"7", false}, {nullptr, false},   {1e10, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.nonce.dump());
    EXPECT_EQ(parse_clock_ping(Json{{"nonce", c.nonce}}).has_value(), c.accepted);
    EXPECT_EQ(parse_clock_pong(Json{{"nonce", c.nonce}, {"server_tick", 0}}).has_value(), c.accepted);
    EXPECT_EQ(parse_admitted(Json{{"actor_id", c.nonce}}).has_value(), c.accepted);
  }
  EXPECT_EQ(parse_rejected(Json{{"code", "busy"}}), "busy");
  EXPECT_EQ(parse_rejected(Json{{"code", "busy"}, {"reason", "full"}}), "full");
  for (const Json& code : {Json(), Json(3), Json("")}) {
    EXPECT_EQ(parse_rejected(Json{{"code", code}}), "forbidden");
  }
}

// A tick may confirm more than one message carries; nothing of it may get lost.
TEST(Messages, EventsThatDoNotFitTravelNext) {
  std::deque<ConfirmedEvent> events;
  const auto add = [&](EventDetails details) {
    events.push_back({.event_id = "event-" + std::to_string(events.size()),
                      .match_id = "0f8fad5b-d9cb-469f-a165-70867728950e",
                      .tick = 9000,
                      .details = std::move(details)});
  };
  for (int i = 0; i < 8; ++i) {
    add(ShotEvent{.actor_id = i,
                  .origin = {1.234, 5.678, 9.012},
                  .impact = {1.234, 5.678, 9.012},
                  .hits = std::vector<int>(9, 100)});
  }
  for (int i = 0; i < 40; ++i) add(KillEvent{.killer = 1, .victim = i});

  std::size_t next = 0;
  while (!events.empty()) {
    const Packet packet = take_events(events);
    EXPECT_LE(packet.text.size(), ZrvNetwork::CONTROL_BYTES);
    EXPECT_TRUE(packet.reliable);
    EXPECT_EQ(packet.channel, 1);
    const Json list = field(read(packet), "events");
    ASSERT_TRUE(list.size() >= 1 && list.size() <= MAX_EVENTS);
    for (const Json& event : list) EXPECT_EQ(event["event_id"], "event-" + std::to_string(next++));
  }
  EXPECT_EQ(next, 48u);
}

TEST(Messages, TheLastSnapshotMustArrive) {
  const Packet regular = snapshot({});
  const Packet last = snapshot({}, true);
  EXPECT_EQ(read(last)["kind"], "snapshot");
  EXPECT_EQ(regular.text, last.text);
  EXPECT_TRUE(regular.snapshot && last.snapshot && last.reliable && !regular.reliable);
  EXPECT_EQ(regular.channel, 0);
  EXPECT_EQ(last.channel, 1);
}

// One that is too long would not be sent at all.
TEST(Messages, SnapshotsAlwaysFit) {
  const Snapshot busy = busy_snapshot();
  ASSERT_GT(packet_text(busy).size(), ZrvNetwork::SNAPSHOT_BYTES);
  const Packet packet = snapshot(busy);
  EXPECT_LE(packet.text.size(), ZrvNetwork::SNAPSHOT_BYTES);
  const Json sent = read(packet);
  EXPECT_EQ(sent["actors"].size(), busy.actors.size());
  EXPECT_EQ(sent["grenades"].back()["id"], busy.grenades.back().id);
  EXPECT_EQ(read(snapshot(usual_snapshot()))["actors"].size(), 8u);
}

}  // namespace
}  // namespace zrv
