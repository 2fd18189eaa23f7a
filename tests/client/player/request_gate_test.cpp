#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

struct Requests : OnlineTest {
  Requests() { calls.clear(); }
  Device device;
  std::unique_ptr<Online> player = arrive(device);
};

TEST_F(Requests, EqualReadsAreOne) {
  Task<bool> first = player->flow.load_profile();
  Task<bool> second = player->flow.load_profile();
  auto one_order = player->store.crypto_order("a");
  auto other_order = player->store.crypto_order("b");
  EXPECT_EQ(other_order.take().code, "busy") << "the same kind of read, but not the same";
  EXPECT_TRUE(finish(std::move(first)));
  EXPECT_TRUE(finish(std::move(second)));
  EXPECT_EQ(count("/v1/profile"), 1);
  EXPECT_EQ(finish(std::move(one_order)).status, 404);
}

TEST_F(Requests, ChangesComeOneAtATime) {
  Task<Outcome> naming = player->account.claim_name("Ace");
  EXPECT_TRUE(player->flow.busy);
  EXPECT_EQ(player->account.email_start("a@b.example").take().code, "busy");
  EXPECT_TRUE(finish(std::move(naming)).ok);
  EXPECT_FALSE(player->flow.busy);
  EXPECT_TRUE(player->flow.signed_in());
}

TEST_F(Requests, LeavingAnswersAllThatWaitAtOnce) {
  Task<bool> reading = player->flow.load_profile();
  Task<bool> joined = player->flow.load_profile();
  Task<bool> queueing = player->flow.queue("beta", "Touch");
  player->flow.suspend();
  EXPECT_TRUE(reading.done() && joined.done() && queueing.done());
  EXPECT_FALSE(player->flow.busy);
  EXPECT_EQ(player->account.claim_name("Ace").take().code, "busy");
  EXPECT_EQ(player->flow.screen, OnlineScreen::Home);

  player->flow.retire_match_view();
  EXPECT_TRUE(finish(player->store.load_store()).ok) << "the local menu has a store too";
}

TEST_F(Requests, ACallWhoseCallerLostInterestStillEnds) {
  {
    Task<Outcome> abandoned = player->account.claim_name("Ace");
  }
  EXPECT_TRUE(player->flow.busy);
  EXPECT_TRUE(run_until([&] { return !player->flow.busy; }));
}

TEST_F(Requests, WhatIsCarriedOutIsKnownWhenTheScreenHasClosed) {
  {
    Task<bool> closed = player->flow.carry_out(player->flow.queue("beta", "Touch"));
  }
  EXPECT_TRUE(run_until([&] { return player->flow.allocation.has_value(); }));
  EXPECT_TRUE(finish(player->flow.carry_out(player->flow.cancel_queue())));
}

TEST_F(Requests, ARepeatedCallKeepsItsKey) {
  deaf = true;
  EXPECT_EQ(finish(player->account.claim_name("Ace")).code, "unavailable");
  const std::string key = key_of_last("/v1/account/name");
  finish(player->account.claim_name("Ace"));
  EXPECT_EQ(key_of_last("/v1/account/name"), key);
  finish(player->account.claim_name("Bee"));
  EXPECT_NE(key_of_last("/v1/account/name"), key);
  deaf = false;
  EXPECT_TRUE(finish(player->account.claim_name("Ace")).ok);
  finish(player->account.claim_name("Ace"));
  EXPECT_NE(key_of_last("/v1/account/name"), key);
}

TEST_F(Requests, NothingIsSentForAMatchThatIsNotPrepared) {
  bool answer = false;
  Signal<> loaded;
  const auto prepare = [](Signal<>& until, bool& ready) -> Task<bool> {
    co_await until;
    co_return ready;
  };
  player->flow.set_prepare_play([&] { return prepare(loaded, answer); });
  Task<bool> queueing = player->flow.queue("beta", "Touch");
  loaded.emit();
  EXPECT_FALSE(finish(std::move(queueing)));
  EXPECT_FALSE(player->flow.busy);

  answer = true;
  queueing = player->flow.queue("beta", "Touch");
  player->flow.suspend();
  EXPECT_TRUE(queueing.done()) << "loading may take long";
  player->flow.suspended = false;
  queueing = player->flow.queue("beta", "Touch");
  player->flow.session->player_id = make_uuid();
  loaded.emit();
  EXPECT_FALSE(finish(std::move(queueing))) << "another player has come meanwhile";
  EXPECT_EQ(count("/v1/queue"), 0);

  queueing = player->flow.queue("beta", "Touch");
  loaded.emit();
  EXPECT_TRUE(finish(std::move(queueing)));
}

TEST_F(Requests, WhoseRefreshGetsLostIsNotTakenForSignedOut) {
  clock.advance_ms(3601 * 1000);
  broken = "/v1/auth/refresh";
  answer_of_broken = {503, "{}"};
  EXPECT_FALSE(finish(player->flow.load_profile()));
  EXPECT_EQ(player->flow.recovery_reason, "unavailable");
  broken.clear();
  EXPECT_TRUE(finish(player->flow.resume()));
}

TEST(FailureCode, TellsAWrongDateFromAServiceThatIsAway) {
  for (const bool wrong : {false, true})
    EXPECT_EQ(failure_code({.code = "unavailable", .retryable = true, .wrong_date = wrong}),
              wrong ? "wrong_date" : "unavailable");
}

// A purchase whose answer was lost or damaged may have happened: trying again must not cost twice.
TEST_F(Requests, NothingIsPaidTwice) {
  const auto points = [&] { return profile_of(*player)["brox_points"].get<int>(); };
  const int before = points();
  spoiled.push_back({"/v1/store/buy", {502, "<html>"}});
  EXPECT_EQ(finish(player->store.buy("grenade", Currency::brox_points)).code, "unavailable");
  player->flow.retire_match_view();
  EXPECT_TRUE(finish(player->store.buy("grenade", Currency::brox_points)).ok);
  EXPECT_EQ(before - points(), 100);
  EXPECT_TRUE(finish(player->store.buy("grenade", Currency::brox_points)).ok);
  EXPECT_EQ(before - points(), 200) << "this one is meant";
}

}  // namespace
}  // namespace zrv
