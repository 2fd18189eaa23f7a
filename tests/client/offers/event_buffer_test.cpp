/*
 * Feeds events to a buffer that takes them only with permission and only if their name, keys and
 * value types fit its table. Accepted events wait in order of arrival; batch() shows the oldest
 * without removing them, and acknowledge() takes them out by id. The second test follows the ids
 * to see which are pushed out once the buffer is full.
 */
#include "client/offers/event_buffer.h"

#include <gtest/gtest.h>

#include "base/random.h"

namespace zrv {
namespace {

Json event(const std::string& id, const char* name = "match_finished",
           const Json& properties = {{"mode", "public"}, {"outcome", "win"}}) {
  return {{"event_id", id}, {"name", name}, {"occurred_at_ms", 5}, {"properties", properties}};
}

TEST(EventBuffer, TakesOnlyWhatStandsInItsTable) {
  // Each differs from a sound event in one point: a time of 5.0 is a real number and not an
  // integer, and "player" is a key beyond the four allowed.
  Json real_time = event(make_uuid()), fifth = event(make_uuid());
  real_time["occurred_at_ms"] = 5.0;
  fifth["player"] = "me";
  const struct {
    const char* name;
    Json event;
    bool taken;
  } cases[] = {
      {"sound", event(make_uuid()), true},
      {"invited", event(make_uuid(), "session_started", {{"source", "invite"}}), true},
      {"joined", event(make_uuid(), "invite_joined", {{"source", "code"}}), true},
      {"joined otherwise", event(make_uuid(), "invite_joined", {{"source", "direct"}}), false},
      {"half of it", event(make_uuid(), "match_finished", {{"mode", "public"}}), false},
      {"more", event(make_uuid(), "result_shared", {{"channel", "system"}, {"to", "mum"}}), false},
      {"unknown", event(make_uuid(), "shot", Json::object()), false},
      {"no properties", event(make_uuid(), "session_started", nullptr), false},
      {"no id", event("1"), false},
      {"no id of zeros is refused", event("00000000-0000-0000-0000-000000000000"), true},
      {"a real", real_time, false},
      {"a fifth key", fifth, false},
  };
  ZrvEventBuffer buffer;
  EXPECT_FALSE(buffer.enqueue(event(make_uuid()))) << "without permission";
  buffer.set_permission(true, true);
  for (const auto& c : cases) EXPECT_EQ(buffer.enqueue(c.event), c.taken) << c.name;
  // Taking back the second permission also throws away what was already waiting.
  buffer.set_permission(true, false);
  EXPECT_EQ(buffer.pending_count(), 0);
}

TEST(EventBuffer, KeepsTheNewestUntilTheyAreAcknowledged) {
  ZrvEventBuffer buffer;
  buffer.set_permission(true, true);
  std::vector<std::string> ids;
  // 101 events for 100 places: the last one pushes out ids[0].
  for (int i = 0; i < 101; ++i) {
    ids.push_back(make_uuid());
    ASSERT_TRUE(buffer.enqueue(event(ids.back())));
  }
  EXPECT_EQ(buffer.pending_count(), 100);
  EXPECT_FALSE(buffer.enqueue(event(ids.back()))) << "known";
  // ids[0] counts as new again and in turn pushes out ids[1], so that ids[2] is now the oldest.
  ASSERT_TRUE(buffer.enqueue(event(ids.front()))) << "was pushed out";

  EXPECT_TRUE(buffer.batch(-1).empty());
  // However many are asked for, a batch holds no more than 50.
  EXPECT_EQ(buffer.batch(80).size(), 50);
  EXPECT_EQ(buffer.batch(), buffer.batch());
  EXPECT_EQ(buffer.batch(1)[0]["event_id"], ids[2]);
  // Without ids[2] and ids[4] the buffer begins with ids[3] and ids[5]. An acknowledged id is
  // forgotten and may be used once more.
  buffer.acknowledge({ids[2], ids[4]});
  EXPECT_EQ(buffer.batch(2)[1]["event_id"], ids[5]);
  EXPECT_TRUE(buffer.enqueue(event(ids[2])));
}

}  // namespace
}  // namespace zrv
