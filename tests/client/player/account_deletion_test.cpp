#include "client/player/account_deletion.h"

#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

using State = ZrvAccountDeletion::State;

struct Deletion : OnlineTest {
  Device device;
  std::unique_ptr<Online> player = arrive(device);
};

TEST_F(Deletion, AsksForProofFirst) {
  ZrvAccountDeletion deletion(player->api);
  std::vector<State> states;
  const Connection watch = deletion.changed.connect([&] { states.push_back(deletion.state()); });
  Task<bool> running = deletion.confirm();
  EXPECT_FALSE(finish(deletion.confirm())) << "one at a time";
  EXPECT_TRUE(finish(std::move(running)));
  EXPECT_EQ(states, (std::vector{State::confirming, State::submitting, State::queued}));
  EXPECT_TRUE(is_uuid(deletion.job_id()));
  EXPECT_FALSE(finish(deletion.confirm()));
  EXPECT_EQ(count("/v1/account"), 1);
}

TEST_F(Deletion, TheNextPlayerMayDeleteHisAccountToo) {
  ZrvAccountDeletion deletion(player->api);
  EXPECT_TRUE(finish(deletion.confirm()));
  deletion.forget();
  EXPECT_EQ(deletion.state(), State::idle);
  EXPECT_EQ(deletion.job_id(), "");
  player->flow.end_session();
  EXPECT_TRUE(finish(player->flow.boot(make_uuid())));
  EXPECT_TRUE(finish(deletion.confirm()));
}

// Both answers come in the same frame.
TEST_F(Deletion, LeavesTheAccountThatHeSignsInToMeanwhile) {
  const std::string known = LocalBackend::player().id, email = "ace@example.com";
  records.save("email", email, {{"player_id", known}});
  records.save("email_code", email, {{"code", "123456"}, {"expires_at", 2'000'000'000}});
  Task<Outcome> store = player->store.load_store();  // two calls at once leave two open connections
  finish(player->flow.refresh_profile());
  finish(std::move(store));

  Task<Outcome> signing_in = player->account.email_verify(email, "123456");
  ZrvAccountDeletion deletion(player->api);
  EXPECT_FALSE(finish(deletion.confirm()));
  EXPECT_TRUE(finish(std::move(signing_in)).ok);
  EXPECT_FALSE(records.find("player", known).is_null());
}

// What a fault at each step means for the account, and whether the player may try again.
TEST_F(Deletion, NeverPretendsToKnowMoreThanItDoes) {
  const struct {
    const char* path;
    HttpAnswer answer;
    State state;
    const char* code;
  } faults[] = {
      {"/v1/auth/refresh", {500, "{}"}, State::failed, "confirmation_unavailable"},
      {"/v1/account/confirmation", {403, R"({"code":"forbidden"})"}, State::failed, "forbidden"},
      {"/v1/account", {409, R"({"code":"conflict"})"}, State::failed, "conflict"},
      {"/v1/account", {500, "{}"}, State::uncertain, "acknowledgement_unavailable"},
  };
  for (const auto& fault : faults) {
    SCOPED_TRACE(std::string(fault.path) + " " + std::to_string(fault.answer.status));
    Device another;
    player = arrive(another);
    ZrvAccountDeletion trying(player->api);
    for (int i = 0; i < 4; ++i) spoiled.push_back({fault.path, fault.answer});  // also when it is repeated
    EXPECT_FALSE(finish(trying.confirm()));
    spoiled.clear();
    EXPECT_EQ(trying.state(), fault.state);
    EXPECT_EQ(trying.error_code(), fault.code);
    EXPECT_EQ(trying.over(), fault.state == State::uncertain) << "a second try could hit another account";
  }
}

}  // namespace
}  // namespace zrv
