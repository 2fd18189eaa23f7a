// Searches, rooms and results, as two players meet them.
#include "base/text.h"
#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

using enum OnlineScreen;

struct Play : OnlineTest {
  Device here, there;
  std::unique_ptr<Online> ace = arrive(here);
  std::unique_ptr<Online> bee = arrive(there);

  // As a crew, to the end of a match.
  void play_together() {
    finish(ace->flow.create_room(true));
    finish(bee->flow.join_room(ace->flow.room->join_code));
    for (Online* one : {bee.get(), ace.get()}) {
      finish(one->flow.refresh_room());
      finish(one->flow.ready(Team::red, true));
    }
    register_server("one");
    ASSERT_TRUE(finish(ace->flow.start_room()));
    finish(bee->flow.room_allocation());
    finish(bee->flow.poll_allocation());
    play("one");
  }
  // He waits in the room for her, whose game runs.
  void wait_for_bee(int seconds) {
    for (int i = 0; i < seconds; i += 2) {
      finish(ace->flow.refresh_room());
      finish(bee->flow.refresh_profile());
      clock.advance_ms(2000);
    }
  }
};

TEST_F(Play, ASearchLeadsIntoAMatchAndToItsResult) {
  std::vector<std::string> tickets;
  const Connection admission =
      ace->flow.admission_ready.connect([&](const Allocation& to, const MatchTicket& ticket) {
        EXPECT_EQ(to.match_id, ticket.match_id);
        EXPECT_EQ(to.endpoint->port, 7777);
        tickets.push_back(ticket.ticket);
      });
  ace->flow.queue_mode = bee->flow.queue_mode = Mode::tdm;
  EXPECT_TRUE(finish(ace->flow.queue("beta", "Touch")));
  EXPECT_TRUE(finish(bee->flow.queue("beta", "Gamepad")));
  EXPECT_EQ(ace->flow.screen, Queue);
  EXPECT_TRUE(finish(ace->flow.poll_allocation()));
  EXPECT_EQ(ace->flow.screen, Queue);
  clock.advance_ms(SEARCH_MS);
  register_server("one");
  EXPECT_TRUE(finish(ace->flow.poll_allocation()));
  EXPECT_EQ(ace->flow.screen, Connecting);
  EXPECT_EQ(ace->flow.allocation->mode, Mode::tdm);
  EXPECT_EQ(tickets.size(), 1u);
  ace->flow.match_admitted(make_uuid());
  EXPECT_EQ(ace->flow.screen, Connecting);
  ace->flow.match_admitted(ace->flow.allocation->match_id);
  EXPECT_EQ(ace->flow.screen, Match);

  EXPECT_FALSE(finish(ace->flow.refresh_result(true))) << "it still runs";
  EXPECT_EQ(ace->flow.screen, Match);
  ace->flow.match_finished(make_uuid());
  EXPECT_EQ(ace->flow.screen, Match) << "nobody could leave the results of another match";
  ace->flow.match_finished(ace->flow.allocation->match_id);
  EXPECT_EQ(ace->flow.screen, Results);
  EXPECT_TRUE(finish(ace->flow.refresh_result()));
  EXPECT_EQ(ace->flow.result->state, ResultState::pending);
  deaf = true;
  EXPECT_FALSE(finish(ace->flow.refresh_result()));
  EXPECT_EQ(ace->flow.screen, Results) << "a failed look costs nothing";
  deaf = false;
  play("one");
  EXPECT_TRUE(finish(ace->flow.refresh_result()));
  EXPECT_TRUE(ace->flow.result_confirmed());
  EXPECT_TRUE(run_until([&] { return !ace->flow.profile_refreshing(); }));
  EXPECT_EQ(ace->flow.profile->xp, 500);
}

TEST_F(Play, AMatchWithoutItsServerIsCancelled) {
  finish(ace->flow.queue("beta", "Touch"));
  clock.advance_ms(SEARCH_MS);
  register_server("one");
  finish(ace->flow.poll_allocation());
  clock.advance_ms(20000);
  EXPECT_TRUE(finish(ace->flow.refresh_result(true)));
  EXPECT_EQ(ace->flow.screen, Recovery);
  EXPECT_EQ(ace->flow.recovery_reason, "match_cancelled");
  EXPECT_FALSE(ace->flow.allocation);
}

// The backend was away when it ended, so the server's lease had run out. The result comes all the same.
TEST_F(Play, AMatchThatWasPlayedToItsEndMayStillBeBooked) {
  for (const bool booked : {true, false}) {
    SCOPED_TRACE(booked);
    finish(ace->flow.queue("beta", "Touch"));
    clock.advance_ms(SEARCH_MS);
    register_server("one");
    finish(ace->flow.poll_allocation());
    const Caller server = caller(SERVER_TOKEN);
    const Json assignment = server.get("/internal/servers/one/assignment").body;
    const std::string match = ace->flow.allocation->match_id;
    ace->flow.match_finished(match);
    clock.advance_ms(20000);
    EXPECT_FALSE(finish(ace->flow.refresh_result()));
    EXPECT_EQ(ace->flow.screen, Results);
    EXPECT_EQ(ace->flow.result->state, ResultState::pending);
    if (booked) {
      server.post("/internal/matches/" + match + "/results", result_of(assignment));
    } else {
      clock.advance_ms(ZrvAppCoordinator::RESULT_GRACE_MS);
    }
    EXPECT_TRUE(finish(ace->flow.refresh_result()));
    EXPECT_EQ(ace->flow.result_confirmed(), booked);
    EXPECT_EQ(ace->flow.screen, booked ? Results : Recovery);
    ace->flow.forget_allocation();
  }
}

TEST_F(Play, ASearchCanAlwaysBeCancelled) {
  finish(ace->flow.queue("beta", "Touch"));
  deaf = true;
  EXPECT_FALSE(finish(ace->flow.cancel_queue()));
  EXPECT_EQ(ace->flow.recovery_reason, "cancellation_pending");
  EXPECT_FALSE(finish(ace->flow.queue("beta", "Touch")));
  deaf = false;
  EXPECT_TRUE(finish(ace->flow.cancel_queue()));
  EXPECT_EQ(ace->flow.screen, Home);

  // A backend that has forgotten the search means the same.
  finish(ace->flow.queue("beta", "Touch"));
  spoiled.push_back({"/v1/queue/" + ace->flow.allocation->allocation_id, {404, "{}"}});
  EXPECT_TRUE(finish(ace->flow.cancel_queue()));
  EXPECT_TRUE(finish(ace->flow.queue("beta", "Touch")));

  // Nor does one that the player has left behind stand in the way.
  deaf = true;
  EXPECT_FALSE(finish(ace->flow.cancel_queue()));
  deaf = false;
  ace->flow.forget_allocation();
  EXPECT_TRUE(finish(ace->flow.queue("beta", "Touch")));
}

TEST_F(Play, AFailedSearchDoesNotComeBack) {
  finish(ace->flow.queue("beta", "Touch"));
  caller(ace->api.access_token()).ask("DELETE", "/v1/queue/" + ace->flow.allocation->allocation_id);
  EXPECT_FALSE(finish(ace->flow.poll_allocation()));
  EXPECT_EQ(ace->flow.recovery_reason, "server_unavailable");
  EXPECT_TRUE(finish(ace->flow.resume()));
  EXPECT_EQ(ace->flow.screen, Home);
}

TEST_F(Play, FriendsMeetInARoom) {
  EXPECT_TRUE(finish(ace->flow.create_room(false)));
  EXPECT_TRUE(finish(bee->flow.join_room(lower_case(" " + ace->flow.room->join_code + "\n"))));
  EXPECT_EQ(bee->flow.screen, OnlineScreen::Room);
  EXPECT_EQ(bee->flow.join_code_draft, "");
  EXPECT_FALSE(finish(bee->flow.set_bot_fill(true))) << "only the host may";

  EXPECT_FALSE(finish(ace->flow.ready(Team::red, true))) << "somebody has joined since";
  EXPECT_EQ(ace->flow.room->members.size(), 2u) << "which is known now";
  EXPECT_TRUE(finish(ace->flow.ready(Team::red, true)));
  EXPECT_TRUE(finish(bee->flow.refresh_room()));
  EXPECT_TRUE(finish(bee->flow.ready(Team::blue, true)));
  EXPECT_TRUE(finish(ace->flow.refresh_room()));
  EXPECT_FALSE(finish(bee->flow.room_allocation()));
  EXPECT_EQ(bee->flow.error_code, "");
  EXPECT_TRUE(finish(ace->flow.start_room()));
  EXPECT_EQ(ace->flow.screen, Queue);
  EXPECT_TRUE(finish(bee->flow.room_allocation()));
  EXPECT_EQ(bee->flow.allocation->match_id, ace->flow.allocation->match_id);

  register_server("one");
  EXPECT_TRUE(finish(bee->flow.poll_allocation()));
  play("one");
  EXPECT_TRUE(finish(bee->flow.refresh_result()));
  EXPECT_TRUE(finish(bee->flow.refresh_room()));
  EXPECT_EQ(bee->flow.room->state, RoomState::lobby);
  EXPECT_TRUE(finish(bee->flow.leave_room()));
}

TEST_F(Play, WhoSearchesElsewhereLeavesHisCrew) {
  finish(ace->flow.create_room(true));
  finish(bee->flow.join_room(ace->flow.room->join_code));
  finish(ace->flow.queue("beta", "Touch"));
  EXPECT_FALSE(ace->flow.room) << "where his match would lead back to";
  EXPECT_TRUE(finish(bee->flow.refresh_room()));
  EXPECT_EQ(bee->flow.room->members.size(), 1u) << "or she could not start";
  EXPECT_TRUE(bee->flow.is_host());
  EXPECT_TRUE(finish(ace->flow.cancel_queue()));
  EXPECT_EQ(ace->flow.screen, Home);
}

TEST_F(Play, WhoReadsResultsForLongFindsHerCrewAgain) {
  play_together();
  finish(bee->flow.refresh_result());
  wait_for_bee(80);
  EXPECT_EQ(ace->flow.room->members.size(), 1u);
  EXPECT_TRUE(finish(ace->flow.leave_room()));
  EXPECT_TRUE(finish(bee->flow.refresh_room()));
  EXPECT_TRUE(bee->flow.is_host());
}

TEST_F(Play, AGameThatStartsAnewOnTheResultsKeepsNobodyWaiting) {
  play_together();
  bee = arrive(there);
  ASSERT_EQ(bee->flow.screen, Results);
  wait_for_bee(80);
  EXPECT_EQ(ace->flow.room->members.size(), 1u);
  EXPECT_TRUE(finish(bee->flow.refresh_room())) << "she may come back";
}

TEST_F(Play, ALateAnswerShowsNoOldRoom) {
  finish(ace->flow.create_room(false));
  const std::string path = "/v1/rooms/" + ace->flow.room->room_id;
  const Json before = caller(ace->api.access_token()).get(path).body;
  EXPECT_TRUE(finish(bee->flow.join_room(ace->flow.room->join_code)));
  EXPECT_TRUE(finish(ace->flow.refresh_room()));
  const struct {
    const char* name;
    const char* path;
    std::function<Task<bool>()> change;
  } changes[] = {
      {"ready", "/ready", [&] { return ace->flow.ready(Team::red, true); }},
      {"bot fill", "/settings", [&] { return ace->flow.set_bot_fill(true); }},
      {"bot skill", "/settings", [&] { return ace->flow.set_room_bot_difficulty(Difficulty::hard); }}};
  for (const auto& c : changes) {
    SCOPED_TRACE(c.name);
    spoiled.push_back({path + c.path, {200, to_text(before)}});
    EXPECT_TRUE(finish(c.change())) << "done all the same";
    EXPECT_EQ(ace->flow.room->members.size(), 2u);
    finish(ace->flow.refresh_room());
  }
}

TEST_F(Play, HostsSetTheRoom) {
  finish(ace->flow.create_room(false));
  EXPECT_TRUE(finish(ace->flow.set_bot_fill(true)));
  EXPECT_TRUE(finish(ace->flow.set_room_bot_difficulty(Difficulty::hard)));
  EXPECT_TRUE(ace->flow.room->bot_fill);
  EXPECT_EQ(ace->flow.room->bot_difficulty, Difficulty::hard);
  records.remove("room", ace->flow.room->room_id);
  EXPECT_FALSE(finish(ace->flow.refresh_room()));
  EXPECT_EQ(ace->flow.recovery_reason, "room_unavailable");
}

TEST_F(Play, ARoomThatIsGoneCanBeLeft) {
  finish(ace->flow.create_room(false));
  records.remove("room", ace->flow.room->room_id);
  EXPECT_TRUE(finish(ace->flow.leave_room()));
  EXPECT_EQ(ace->flow.screen, Home);
  EXPECT_EQ(ace->flow.error_code, "");

  for (const auto look : {&ZrvAppCoordinator::refresh_room, &ZrvAppCoordinator::room_allocation}) {
    finish(ace->flow.create_room(false));
    Task<bool> leaving = ace->flow.leave_room();
    Task<bool> looking = (ace->flow.*look)();  // and finds that there is none any more
    EXPECT_TRUE(finish(std::move(leaving)));
    EXPECT_FALSE(finish(std::move(looking)));
    EXPECT_EQ(ace->flow.screen, Home);
    EXPECT_EQ(ace->flow.error_code, "");
  }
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
