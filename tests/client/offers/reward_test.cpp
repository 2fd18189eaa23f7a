// The offer after a match, from the wish to the credits, with all that can come between.
#include <algorithm>

#include "base/log.h"
#include "client/offers/pending_reward_recovery.h"
#include "tests/client/offers/offers_fixture.h"

namespace zrv {
namespace {

using enum OfferState;

// A Game can be destroyed and begun again on the same device, which keeps its files; that is how
// these tests stage a crash.
struct Rewards : OffersTest {
  // Shows the result until there is an offer.
  void offer(Game& game, const OnlineResult& result) {
    ASSERT_TRUE(game.flows.show_result(result));
    ASSERT_TRUE(run_until([&] { return game.view().state == available; }, 200)) << game.view().reason_code;
  }
  void accept(Game& game) { game.tasks.run(game.flows.accept_offer()); }
  bool shows_ad(const Game& game) { return game.ads.shown() == DebugAds::Shown::rewarded; }
  void watch(Game& game) {
    // The time must pass before the close, because an advertisement closed too early earns
    // nothing.
    clock.advance_ms(DebugAds::REWARD_MS);
    game.ads.close();
  }
  bool becomes(const Game& game, OfferState state) {
    return run_until([&] { return game.view().state == state; }, 4000);
  }

  Device device;
};

TEST_F(Rewards, ComeWhenTheBackendHasHeardOfTheAdvertisement) {
  const auto game = begin(device);
  const OnlineResult result = play_match(*game);
  const std::int64_t before = credits(*game);
  offer(*game, result);
  accept(*game);
  EXPECT_EQ(game->view().reason_code, "reserving");
  EXPECT_EQ(finish(game->flows.share_result(result)).reason, "busy");
  ASSERT_TRUE(run_until([&] { return shows_ad(*game); }));
  EXPECT_TRUE(game->locked);
  EXPECT_FALSE(game->view().next_match_enabled());
  // From here on the ad network's word is held back. Watching to the end must bring the state to
  // verifying but leave the credits alone, until tell_watched passes the word on by hand.
  network_down = true;
  watch(*game);
  EXPECT_FALSE(game->locked);
  EXPECT_EQ(game->view().state, verifying);
  EXPECT_EQ(game->view().message, ZrvRewardPresenter::PENDING);
  run_until([] { return false; }, 100);
  EXPECT_EQ(credits(*game), before) << "nobody but the ad network is believed";
  tell_watched(game->ads.waiting().at(0));
  EXPECT_TRUE(becomes(*game, granted));
  EXPECT_EQ(credits(*game), before + 100);
  EXPECT_TRUE(run_until([&] { return game->online->flow.profile->cosmetic_credits == before + 100; }));
  EXPECT_FALSE(finish(game->flows.accept_offer())) << "one for each match";
}

// Whatever the moment at which the game is killed, the reward comes, and comes once.
TEST_F(Rewards, ComeOnceAfterACrashAtAnyMoment) {
  // The first two moments come before the advertisement is shown and the other three after it was
  // watched, so the loop has two places where the game is destroyed.
  enum class Killed { before_asking, before_the_answer, before_the_network_tells, before_the_news, after_it };
  using enum Killed;
  for (const Killed moment :
       {before_asking, before_the_answer, before_the_network_tells, before_the_news, after_it}) {
    SCOPED_TRACE(static_cast<int>(moment));
    auto game = begin(device);
    const OnlineResult result = play_match(*game);
    const std::int64_t before = credits(*game);
    offer(*game, result);
    if (moment == before_the_answer) {
      const int asked = count("/v1/reward-intents");
      // The request is counted but answered with status 0 and no body, so the game dies without
      // knowing what became of it. The next game accepts the same offer again, and still only one
      // reward of 100 may come.
      spoiled = {{"/v1/reward-intents", {0, ""}}};
      accept(*game);
      ASSERT_TRUE(run_until([&] { return count("/v1/reward-intents") > asked; }));
    }
    if (moment == before_asking || moment == before_the_answer) {
      game.reset();
      spoiled.clear();
      game = begin(device);
      offer(*game, result);
    }
    accept(*game);
    ASSERT_TRUE(run_until([&] { return shows_ad(*game); })) << game->view().reason_code;
    network_down = moment == before_the_network_tells;
    watch(*game);
    // Only after_it waits for the reward before the kill; for the other moments the left side is
    // already true and becomes() is not called. After the restart it is the other way round.
    EXPECT_TRUE(moment != after_it || becomes(*game, granted));
    game.reset();
    network_down = false;
    game = begin(device);
    game->flows.show_result(result);
    EXPECT_TRUE(moment == after_it || becomes(*game, granted)) << game->view().reason_code;
    // The sum is what proves that the reward came once: a second grant would make it 200 more than
    // before.
    EXPECT_EQ(credits(*game), before + 100);
    EXPECT_TRUE(game->ads.waiting().empty());
  }
}

// An advertisement ends by its outcome, by its end, or not at all, while the player leaves the page or the
// game. Afterwards nothing is locked, and the next match has its offer.
TEST_F(Rewards, NothingStaysLockedWhateverTheOrder) {
  const auto game = begin(device);
  enum Step { outcome, closed, away_and_back, leaves };
  // The steps must start in ascending order, because next_permutation stops after the last
  // ordering; from the sorted start it passes through all 24.
  std::array<Step, 4> order{outcome, closed, away_and_back, leaves};
  // Counts on over all orderings, so that the four outcomes take turns: the first ordering gets
  // Earned, the second Dismissed, the fifth Earned again, six of each in all.
  std::size_t number = 0;
  constexpr const char* OUTCOMES[] = {"Earned", "Dismissed", "Failed", "Unavailable"};
  do {
    std::string told;
    offer(*game, play_match(*game));
    accept(*game);
    ASSERT_TRUE(run_until([&] { return shows_ad(*game); })) << game->view().reason_code;
    for (const Step step : order) {
      told += std::to_string(step);
      if (step == outcome) game->ads.ad_outcome.emit(OUTCOMES[number++ % std::size(OUTCOMES)]);
      if (step == closed) game->ads.ad_lifecycle.emit("Closed");
      if (step == away_and_back) {
        game->flows.suspend();
        turn();
        game->flows.resume();
      }
      if (step == leaves) game->flows.leave_result();
      turn();
    }
    EXPECT_FALSE(game->locked) << told;
    EXPECT_FALSE(game->flows.locked()) << told;
    EXPECT_FALSE(game->flows.rewards().has_unresolved_native_display()) << told;
    // shows_ad looks at what DebugAds has on display, so this one must be gone before the next
    // ordering waits for its own.
    game->ads.close();
  } while (std::ranges::next_permutation(order).found);
}

TEST_F(Rewards, AnAdvertisementThatNeverEndsBlocksOnlyTheNextOne) {
  const auto game = begin(device);
  offer(*game, play_match(*game));
  accept(*game);
  ASSERT_TRUE(run_until([&] { return shows_ad(*game); }));
  // No end is reported, so it is this time limit that gives the lock back. The reward may still
  // come, hence verifying, but the display counts as open and blocks the next offer until close()
  // is called.
  clock.advance_ms(ZrvRewardPresenter::DISPLAY_MS);
  turn();
  EXPECT_FALSE(game->locked);
  EXPECT_EQ(game->view().state, verifying);
  game->flows.show_result(play_match(*game));
  const auto blocked = [&] { return game->view().reason_code == "native_unresolved"; };
  EXPECT_TRUE(run_until(blocked));
  // Nor does it help to become another player.
  game->online->flow.end_session();
  turn();
  EXPECT_EQ(game->view().reason_code, "disabled");
  EXPECT_TRUE(finish(game->online->flow.boot(make_uuid())));
  const ClientConfig settings{.test_only = true, .test_ads_eligible_audience = true};
  EXPECT_TRUE(game->flows.configure(settings));
  // The new player is configured afresh and still blocked, since the block belongs to the open
  // display and not to the session.
  game->flows.show_result(play_match(*game));
  EXPECT_TRUE(run_until(blocked));
  game->ads.close();
  turn();
  EXPECT_FALSE(blocked());
}

TEST_F(Rewards, TheViewSaysWhyThereIsNoOffer) {
  const auto game = begin(device);
  const OnlineResult result = play_match(*game);
  offer(*game, result);
  auto& flow = game->online->flow;
  const auto config = *flow.active_config;
  const ClientConfig settings{.test_only = true, .test_ads_eligible_audience = true};
  // Puts the original configuration back and then changes it, so troubles do not add up. The
  // returned function holds copies of config and change, since change is gone once this call has
  // returned.
  const auto with = [&](auto change) {
    return [&flow, config, change] {
      flow.active_config = config;
      change(*flow.active_config);
    };
  };
  // The rows build on each other and must keep their order: where a trouble is more than a changed
  // configuration, the next row with an empty reason undoes it. The last one needs no undoing.
  const struct {
    std::string_view reason;
    std::function<void()> trouble;
  } cases[] = {
      {"placement_disabled", with([](auto& c) { c.disabled_features = {"ads"}; })},
      {"placement_disabled", with([](auto& c) { c.maintenance = true; })},
      {"placement_disabled", with([](auto& c) { c.allowed_placements.clear(); })},
      {"version_mismatch", with([](auto& c) { c.minimum_protocol = 2; })},
      {"version_mismatch", with([](auto& c) { c.content_hash = std::string(64, '0'); })},
      {"configuration_stale", [&] { flow.active_config.reset(); }},
      {"", with([](auto&) {})},
      {"native_unavailable", [&] { game->ads.faults.missing = {"show_rewarded"}; }},
      {"", [&] { game->ads.faults.missing.clear(); }},
      {"consent_required", [&] { game->ads.consent_state.emit("damaged"); }},
      {"", [&] { game->ads.refresh_consent(); }},
      {"study_pending", [&] { game->flows.suspend(); }},
      {"", [&] { game->flows.resume(); }},
      {"configuration_stale", [&] { clock.advance_ms(ZrvRewardPresenter::MAX_CONFIG_AGE_MS); }},
  };
  for (const auto& c : cases) {
    c.trouble();
    game->flows.configure(settings);
    const OfferState state = c.reason.empty() ? available : unavailable;
    EXPECT_TRUE(
        run_until([&] { return game->view().reason_code == c.reason && game->view().state == state; }, 50))
        << c.reason << " but is " << game->view().reason_code;
  }
  // Nobody sees test ads without asking for them, and no build for players has them.
  EXPECT_TRUE(game->flows.configure({.test_only = true}));
  EXPECT_EQ(game->view().reason_code, "disabled");
}

TEST_F(Rewards, ThereIsAnotherAdvertisementAfterOneWasLost) {
  const auto game = begin(device);
  game->ads.faults.availability = "NoFill";
  game->flows.show_result(play_match(*game));
  ASSERT_TRUE(run_until([&] { return game->view().reason_code == "no_fill"; }));
  game->ads.faults.availability = "Available";
  turn();
  EXPECT_EQ(game->view().reason_code, "no_fill") << "the network is asked again when the player wishes";
  game->flows.retry_offer();
  EXPECT_EQ(game->view().state, available);
  game->flows.suspend();
  EXPECT_EQ(game->view().state, unavailable);
  game->flows.resume();
  EXPECT_TRUE(becomes(*game, available));
}

TEST_F(Rewards, AFormWithoutAnAnswerIsGivenUp) {
  auto game = begin(device);
  game->ads.faults.silent_consent = true;
  ASSERT_TRUE(game->flows.privacy_options());
  EXPECT_TRUE(game->locked);
  // The open form refuses a second one and keeps invitations busy; without the limit of CONSENT_MS
  // a silent form would hold the lock for good.
  EXPECT_FALSE(game->flows.privacy_options());
  EXPECT_EQ(game->flows.share_invite("AB23CD45").reason, "busy");
  clock.advance_ms(ZrvRewardPresenter::CONSENT_MS);
  turn();
  EXPECT_FALSE(game->locked);
  EXPECT_EQ(game->flows.consent().error_code, "consent_timeout");
  game->ads.faults.silent_consent = false;
  game->ads.answer(true);
  EXPECT_TRUE(game->flows.consent().can_request_ads) << "better late than never";
}

TEST_F(Rewards, TheBackendIsAskedLessAndLess) {
  const auto game = begin(device);
  const OnlineResult result = play_match(*game);
  offer(*game, result);
  accept(*game);
  ASSERT_TRUE(run_until([&] { return shows_ad(*game); }));
  const std::string path = "/v1/reward-intents/" + game->view().intent_id;
  game->ads.close();  // too early
  const std::int64_t start = clock.ms();
  std::vector<std::int64_t> seconds;
  // Notes how many seconds after the close the path was asked again, one entry for each turn that
  // raised the count. Seven or eight entries in 40 seconds are allowed, and the last must lie
  // beyond second 20, so the asking is sparse but has not stopped early.
  while (clock.ms() < start + 40000) {
    const int before = count(path);
    turn(100);
    if (count(path) > before) seconds.push_back((clock.ms() - start) / 1000);
  }
  EXPECT_THAT(seconds.size(), testing::AllOf(testing::Ge(7u), testing::Le(8u)));
  EXPECT_GT(seconds.back(), 20);
  EXPECT_EQ(game->view().state, verifying);

  // The true answer is fetched from the backend with the headers of the last call, then given
  // another state and a support reference. From then on the path answers with this changed copy.
  Json review =
      parse_json(backend.handle({.method = "GET", .path = path, .headers = calls.back().headers}).body)
          .value();
  review["state"] = "ReviewRequired";
  review["support_reference"] = "R-7";
  broken = path;
  answer_of_broken = {200, to_text(review)};
  game->flows.resume();
  EXPECT_TRUE(run_until([&] { return game->view().reason_code == "review_required"; }));
  EXPECT_EQ(game->view().support_reference, "R-7");
}

TEST_F(Rewards, ADamagedJournalCostsOnlyWhatStoodInIt) {
  auto game = begin(device);
  // The name is made from the address and the player id, so it must be worked out while the game
  // still exists.
  const std::string name = RewardJournalFile(device.files, game->online->api.base_url() + ":" +
                                                               game->online->flow.session_player_id())
                               .name();
  game.reset();
  device.files.write(name, "{\"cut");
  // Must exist before the restart, so that an error met while the journal is read is counted.
  const LogCapture log;
  game = begin(device);
  offer(*game, play_match(*game));
  accept(*game);
  EXPECT_TRUE(run_until([&] { return shows_ad(*game); }));
  EXPECT_EQ(device.files.read(name + ".damaged"), "{\"cut");
  EXPECT_EQ(log.errors().size(), 1u);
}

}  // namespace
}  // namespace zrv
