// From sign-up to the confirmed result: players as the game has them, the servers and the backend.
#include "tests/server/online_match.h"
#include "tools/headless_client/player.h"

namespace zrv {
namespace {

constexpr int PARTY = 4;  // players who meet in one match; bots take the other seats

class WholeRoad : public OnlineMatch {
 protected:
  WholeRoad() {
    EXPECT_TRUE(write_file(folder / "authority", identities().authority.certificate));
    backend.options.search_ms = 3000;
    for (const char* name : {"dev-1", "dev-2"}) {
      ServerConfig config = pooled();
      config.server_id = name;
      config.outbox_path = folder / name;
      servers.push_back(launch(config));
    }
  }

  void play(Mode mode, bool room) {
    const auto meeting = room ? std::make_shared<Meeting>(Meeting{PARTY, ""}) : nullptr;
    for (int i = 0; i < PARTY; ++i) {
      people.push_back(std::make_unique<HeadlessPlayer>(
          LinkServices{loop, contracts(), content(), {.debug = true}},
          PlayerOptions{.config = {.api_url = "http://127.0.0.1:" + std::to_string(line.port()),
                                   .ca_path = folder / "authority"},
                        .mode = mode,
                        .cut_after_s = people.empty() ? 5 : 0,
                        .meeting = meeting,
                        .number = i}));
      people.back()->play();
    }
  }
  bool everybody(bool (HeadlessPlayer::*is)() const) {
    const auto all = [&] { return std::ranges::all_of(people, [&](const auto& p) { return (*p.*is)(); }); };
    for (int i = 0; i < 12000 && !all(); ++i) turn(16);
    return all();
  }
  // What is left of the match are seconds, or a single kill.
  static void near_the_end(ZrvMatch& match) {
    match.active_ticks = ZrvModes::duration_ticks(match.mode) - 10 * ZrvRules::HZ;
    if (match.mode != Mode::ffa) return;
    for (const auto& actor : match.actors) actor->kills = ZrvModes::score_limit(Mode::ffa) - 1;
  }

  std::vector<std::unique_ptr<ZrvServer>> servers;
  std::vector<std::unique_ptr<HeadlessPlayer>> people;
};

// Two matches at a time, one of friends in a room and one of strangers. Both servers take a second one.
TEST_F(WholeRoad, LeadsEverybodyToTheConfirmedResult) {
  const struct {
    Mode of_friends;
    Mode of_strangers;
  } rounds[] = {{Mode::turf, Mode::ffa}, {Mode::ffa, Mode::turf}};
  int matches = 0;
  for (const auto& [of_friends, of_strangers] : rounds) {
    SCOPED_TRACE(text(of_friends));
    people.clear();
    play(of_friends, true);
    play(of_strangers, false);
    ASSERT_TRUE(everybody(&HeadlessPlayer::in_match));
    EXPECT_NE(servers[0]->world().mode, servers[1]->world().mode);
    for (int i = 0; i < 1000; ++i) turn(16);  // in which the first one loses his connection and comes back
    for (const auto& running : servers) near_the_end(running->world());
    ASSERT_TRUE(everybody(&HeadlessPlayer::done));
    for (const auto& player : people) {
      EXPECT_EQ(player->figures().failure, "");
      EXPECT_TRUE(player->figures().confirmed);
      EXPECT_EQ(player->figures().losses.size(), player == people.front() ? 1u : 0u);
      EXPECT_GT(player->figures().snapshots, 200);
    }
    matches += 2;
    EXPECT_EQ(count("/results"), matches);
  }
  for (const auto& [id, player] : records.all("player"))
    EXPECT_EQ(player["profile"]["cosmetic_credits"], 1500 + 25) << "paid for one match";
}

}  // namespace
}  // namespace zrv
