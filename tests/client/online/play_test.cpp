// Searches, rooms and results, as two players meet them.
#include "base/text.h"
#include "tests/client/online/online_fixture.h"

namespace zrv {
namespace {

using enum OnlineScreen;

struct Play : OnlineTest {
  Device here, there;
  std::unique_ptr<ZrvAppCoordinator> ace = arrive(here);
  std::unique_ptr<ZrvAppCoordinator> bee = arrive(there);
};

TEST_F(Play, ASearchLeadsIntoAMatchAndToItsResult) {
  std::vector<std::string> tickets;
  const Connection admission =
      ace->admission_ready.connect([&](const Allocation& to, const MatchTicket& ticket) {
        EXPECT_EQ(to.match_id, ticket.match_id);
        EXPECT_EQ(to.endpoint->port, 7777);
        tickets.push_back(ticket.ticket);
      });
  ace->queue_mode = bee->queue_mode = Mode::tdm;
  EXPECT_TRUE(finish(ace->queue("beta", "Touch")));
  EXPECT_TRUE(finish(bee->queue("beta", "Gamepad")));
  EXPECT_EQ(ace->screen, Queue);
  EXPECT_TRUE(finish(ace->poll_allocation()));
  EXPECT_EQ(ace->screen, Queue);
  clock.advance_ms(5000);
  register_server("one");
  EXPECT_TRUE(finish(ace->poll_allocation()));
  EXPECT_EQ(ace->screen, Connecting);
  EXPECT_EQ(ace->allocation->mode, "tdm");
  EXPECT_EQ(tickets.size(), 1u);
  ace->match_admitted(make_uuid());
  EXPECT_EQ(ace->screen, Connecting);
  ace->match_admitted(ace->allocation->match_id);
  EXPECT_EQ(ace->screen, Match);

  EXPECT_FALSE(finish(ace->refresh_result(true))) << "it still runs";
  EXPECT_EQ(ace->screen, Match);
  ace->match_finished(make_uuid());
  EXPECT_EQ(ace->screen, Match) << "nobody could leave the results of another match";
  ace->match_finished(ace->allocation->match_id);
  EXPECT_EQ(ace->screen, Results);
  EXPECT_TRUE(finish(ace->refresh_result()));
  EXPECT_EQ(ace->result["state"], "pending");
  deaf = true;
  EXPECT_FALSE(finish(ace->refresh_result()));
  EXPECT_EQ(ace->screen, Results) << "a failed look costs nothing";
  deaf = false;
  play("one");
  EXPECT_TRUE(finish(ace->refresh_result()));
  EXPECT_EQ(ace->result["confirmed"], true);
  EXPECT_TRUE(run_until([&] { return !ace->profile_refreshing(); }));
  EXPECT_EQ(ace->profile->xp, 500);
}

TEST_F(Play, AMatchWithoutItsServerIsCancelled) {
  finish(ace->queue("beta", "Touch"));
  clock.advance_ms(5000);
  register_server("one");
  finish(ace->poll_allocation());
  clock.advance_ms(20000);
  EXPECT_TRUE(finish(ace->refresh_result(true)));
  EXPECT_EQ(ace->screen, Recovery);
  EXPECT_EQ(ace->recovery_reason, "match_cancelled");
  EXPECT_FALSE(ace->allocation);
}

TEST_F(Play, ASearchCanAlwaysBeCancelled) {
  finish(ace->queue("beta", "Touch"));
  deaf = true;
  EXPECT_FALSE(finish(ace->cancel_queue()));
  EXPECT_EQ(ace->recovery_reason, "cancellation_pending");
  EXPECT_FALSE(finish(ace->queue("beta", "Touch")));
  deaf = false;
  EXPECT_TRUE(finish(ace->cancel_queue()));
  EXPECT_EQ(ace->screen, Home);

  // A backend that has forgotten the search means the same.
  finish(ace->queue("beta", "Touch"));
  spoiled.push_back({"/v1/queue/" + ace->allocation->allocation_id, {404, "{}"}});
  EXPECT_TRUE(finish(ace->cancel_queue()));
  EXPECT_TRUE(finish(ace->queue("beta", "Touch")));

  // Nor does one that the player has left behind stand in the way.
  deaf = true;
  EXPECT_FALSE(finish(ace->cancel_queue()));
  deaf = false;
  ace->forget_allocation();
  EXPECT_TRUE(finish(ace->queue("beta", "Touch")));
}

TEST_F(Play, AFailedSearchDoesNotComeBack) {
  finish(ace->queue("beta", "Touch"));
  caller(ace->api.access_token()).ask("DELETE", "/v1/queue/" + ace->allocation->allocation_id);
  EXPECT_FALSE(finish(ace->poll_allocation()));
  EXPECT_EQ(ace->recovery_reason, "unavailable");
  EXPECT_TRUE(finish(ace->resume()));
  EXPECT_EQ(ace->screen, Home);
}

TEST_F(Play, FriendsMeetInARoom) {
  EXPECT_TRUE(finish(ace->create_room(false)));
  EXPECT_TRUE(finish(bee->join_room(lower_case(" " + ace->room->join_code + "\n"))));
  EXPECT_EQ(bee->screen, OnlineScreen::Room);
  EXPECT_EQ(bee->join_code_draft, "");
  EXPECT_FALSE(finish(bee->set_bot_fill(true))) << "only the host may";

  EXPECT_FALSE(finish(ace->ready(Team::red, true))) << "somebody has joined since";
  EXPECT_EQ(ace->room->members.size(), 2u) << "which is known now";
  EXPECT_TRUE(finish(ace->ready(Team::red, true)));
  EXPECT_TRUE(finish(bee->refresh_room()));
  EXPECT_TRUE(finish(bee->ready(Team::blue, true)));
  EXPECT_TRUE(finish(ace->refresh_room()));
  EXPECT_FALSE(finish(bee->room_allocation()));
  EXPECT_EQ(bee->error_code, "");
  EXPECT_TRUE(finish(ace->start_room()));
  EXPECT_EQ(ace->screen, Queue);
  EXPECT_TRUE(finish(bee->room_allocation()));
  EXPECT_EQ(bee->allocation->match_id, ace->allocation->match_id);

  register_server("one");
  EXPECT_TRUE(finish(bee->poll_allocation()));
  play("one");
  EXPECT_TRUE(finish(bee->refresh_result()));
  EXPECT_TRUE(finish(bee->refresh_room()));
  EXPECT_EQ(bee->room->state, RoomState::lobby);
  EXPECT_TRUE(finish(bee->leave_room()));
}

TEST_F(Play, ALateAnswerShowsNoOldRoom) {
  finish(ace->create_room(false));
  const std::string path = "/v1/rooms/" + ace->room->room_id;
  const Json before = caller(ace->api.access_token()).get(path).body;
  EXPECT_TRUE(finish(bee->join_room(ace->room->join_code)));
  EXPECT_TRUE(finish(ace->refresh_room()));
  const struct {
    const char* name;
    const char* path;
    std::function<Task<bool>()> change;
  } changes[] = {{"ready", "/ready", [&] { return ace->ready(Team::red, true); }},
                 {"bot fill", "/settings", [&] { return ace->set_bot_fill(true); }},
                 {"bot skill", "/settings", [&] { return ace->set_room_bot_difficulty("hard"); }}};
  for (const auto& c : changes) {
    SCOPED_TRACE(c.name);
    spoiled.push_back({path + c.path, {200, to_text(before)}});
    EXPECT_TRUE(finish(c.change())) << "done all the same";
    EXPECT_EQ(ace->room->members.size(), 2u);
    finish(ace->refresh_room());
  }
}

TEST_F(Play, HostsSetTheRoom) {
  finish(ace->create_room(false));
  EXPECT_TRUE(finish(ace->set_bot_fill(true)));
  EXPECT_TRUE(finish(ace->set_room_bot_difficulty("hard")));
  EXPECT_TRUE(ace->room->bot_fill);
  EXPECT_EQ(ace->room->bot_difficulty, "hard");
  records.remove("room", ace->room->room_id);
  EXPECT_FALSE(finish(ace->refresh_room()));
  EXPECT_EQ(ace->recovery_reason, "room_unavailable");
}

TEST(FriendCodes, AreEightLettersHoweverTheyAreTyped) {
  const struct {
    std::string typed;
    const char* code;
  } cases[] = {{"abcd efgh", "ABCDEFGH"}, {"\tABCD2345\r\n", "ABCD2345"},
               {"ABCDEFGO", ""},          {"ABCDEFG1", ""},
               {"ABCDEFG", ""},           {"ABCDEFGHJ", ""},
               {"ABCDEFGÄ", ""},          {std::string(60, ' ') + "ABCDEFGH", ""}};
  for (const auto& c : cases) EXPECT_EQ(ZrvAppCoordinator::normalize_room_code(c.typed), c.code) << c.typed;
}

}  // namespace
}  // namespace zrv
