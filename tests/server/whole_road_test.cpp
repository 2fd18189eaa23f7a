// From sign-up to the confirmed result: players as the game has them, the server and the backend.
#include "tests/server/online_match.h"
#include "tools/headless_client/player.h"

namespace zrv {
namespace {

class WholeRoad : public OnlineMatch {
 protected:
  WholeRoad() {
    EXPECT_TRUE(write_file(folder / "authority", identities().authority.certificate));
    backend.options.search_ms = 3000;
    start(pooled());
  }

  void play(int count, Mode mode, bool room) {
    const auto meeting =
        room ? std::make_shared<Meeting>(Meeting{static_cast<std::size_t>(count), ""}) : nullptr;
    for (int i = 0; i < count; ++i) {
      people.push_back(std::make_unique<HeadlessPlayer>(
          LinkServices{loop, contracts(), content(), {.debug = true}},
          PlayerOptions{.config = {.api_url = "http://127.0.0.1:" + std::to_string(line.port()),
                                   .ca_path = folder / "authority"},
                        .mode = mode,
                        .cut_after_s = i == 0 ? 5 : 0,
                        .meeting = meeting,
                        .number = i}));
      people.back()->play();
    }
  }
  bool everybody(const std::function<bool(const HeadlessPlayer&)>& is) {
    const auto all = [&] { return std::ranges::all_of(people, [&](const auto& p) { return is(*p); }); };
    for (int i = 0; i < 6000 && !all(); ++i) turn(16);
    return all();
  }

  std::vector<std::unique_ptr<HeadlessPlayer>> people;
};

TEST_F(WholeRoad, LeadsEverybodyToTheConfirmedResult) {
  const struct {
    Mode mode;
    int players;
    bool room;
  } matches[] = {{Mode::turf, 8, false}, {Mode::ffa, 3, false}, {Mode::turf, 8, true}};
  for (const auto& match : matches) {
    SCOPED_TRACE(text(match.mode));
    people.clear();
    play(match.players, match.mode, match.room);
    ASSERT_TRUE(everybody([](const auto& player) { return player.in_match(); }));
    for (int i = 0; i < 1000; ++i) turn(16);  // in which the first one loses his connection and comes back
    EXPECT_EQ(server->world().mode, match.mode);
    end_match();
    ASSERT_TRUE(everybody([](const auto& player) { return player.done(); }));
    for (const auto& player : people) {
      EXPECT_EQ(player->figures().failure, "");
      EXPECT_TRUE(player->figures().confirmed);
      EXPECT_EQ(player->figures().losses.size(), player == people.front() ? 1u : 0u);
      EXPECT_GT(player->figures().snapshots, 200);
    }
  }
}

}  // namespace
}  // namespace zrv
