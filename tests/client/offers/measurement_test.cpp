// What leaves the device of whoever agrees to be measured, and of whoever doesn't.
#include <algorithm>

#include "client/offers/offers.h"
#include "tests/client/offers/offers_fixture.h"

namespace zrv {
namespace {

constexpr const char* EVENTS = "/v1/events";

// Puts one player with an Offers object, debug advertisements and a phone before the backend of
// the fixture, where both the requests and the stored events can be counted.
struct Measurement : OffersTest {
  Measurement() {
    offers.follow({});
    ads.answer(true);
  }

  // A match, an advertisement, a shared result, and on.
  void play_on() {
    const OnlineResult result = play_match(*online);
    offers.follow({.result = &result, .input_type = "Touch"});
    ASSERT_TRUE(run_until([&] { return offers.flows.rewards().view().state == OfferState::available; }));
    // Runs as a task because accepting goes on until the advertisement is closed, which happens
    // only further down.
    tasks.run(offers.flows.accept_offer());
    ASSERT_TRUE(run_until([&] { return ads.shown() == DebugAds::Shown::rewarded; }));
    // The time for the reward has to pass before close(), so that the viewing counts and
    // sdk_reward can be told.
    clock.advance_ms(DebugAds::REWARD_MS);
    ads.close();
    // Set before sharing, since the phone answers during the call: first "presented", then that
    // the game is back.
    phone.says = {"presented", nullptr};
    EXPECT_EQ(finish(offers.flows.share_result(result)).status, ShareStatus::settled);
    wait(15);
    offers.follow({.result = &result, .input_type = "Touch"});
    offers.leave_results();
    wait(15);
  }
  void wait(int seconds) {
    // Five turns of 200 ms make a second, so wait(15) takes 75 turns.
    for (int i = 0; i < 5 * seconds; ++i) turn(200);
  }
  // Sorted by name, because the events are stored under ids whose order says nothing about when
  // they happened.
  std::vector<std::string> told() {
    std::vector<std::string> names;
    for (const auto& [id, event] : records.all("event")) names.push_back(event["event_name"]);
    std::ranges::sort(names);
    return names;
  }
  // Counts by header and not by path, so that requests of other parts that carry the mark are
  // found, too.
  std::ptrdiff_t marked() const {
    return std::ranges::count_if(
        calls, [](const HttpCall& call) { return call.headers.contains("x-zrv-optional-measurement"); });
  }

  // The order matters: offers refers to the device, the player, the advertisements and the phone,
  // so it comes after them and goes before them. tasks goes first, while what its tasks use still
  // exists.
  Device device;
  std::unique_ptr<Online> online = arrive(device);
  DebugAds ads{device.files, clock};
  SharingPhone phone;
  Offers offers{around(device, &phone),
                {.player = online->flow,
                 .contracts = contracts(),
                 .ads = &ads,
                 .settings = {.test_only = true, .test_ads_eligible_audience = true}}};
  Tasks tasks;
};

TEST_F(Measurement, IsOffUntilThePlayerAgrees) {
  play_on();
  EXPECT_EQ(marked(), 0);
  EXPECT_EQ(count(EVENTS), 0);

  EXPECT_TRUE(offers.choose_measurement(true));
  wait(6);
  play_on();
  EXPECT_GT(marked(), 0);
  EXPECT_THAT(told(), testing::ElementsAre("ad_impression", "ad_requested", "match_finished", "result_shared",
                                           "sdk_reward", "session_started"));

  EXPECT_TRUE(offers.choose_measurement(false));
  // Taken after the refusal, so that the match played next must not add a single marked request.
  // The six events stored earlier stay as they are.
  const auto before = marked();
  play_on();
  EXPECT_EQ(marked(), before);
  EXPECT_EQ(told().size(), 6u);
}

// Permission to send depends on the player's id, and suspend() takes it even from the right one.
// Without a session there is nothing to choose, and after the next boot the earlier yes no longer
// holds.
TEST_F(Measurement, TheChoiceBelongsToThePlayer) {
  EXPECT_TRUE(offers.choose_measurement(true));
  const std::string id = online->flow.session_player_id();
  EXPECT_TRUE(offers.dispatch_allowed(id));
  EXPECT_FALSE(offers.dispatch_allowed(make_uuid()));
  offers.suspend();
  EXPECT_FALSE(offers.dispatch_allowed(id));
  offers.resume();

  online->flow.end_session();
  offers.follow({});
  EXPECT_FALSE(offers.can_choose());
  EXPECT_TRUE(finish(online->flow.boot(make_uuid())));
  offers.follow({});
  EXPECT_FALSE(offers.measurement.opted_in());
}

TEST_F(Measurement, WhatCannotBeStoredHoldsOnlyWhenItIsNo) {
  // Storage that can be made to fail at will. While full is set, nothing reaches the base class,
  // so the last saved session stays.
  struct FullStore : MemorySessionStorage {
    bool save_session(const std::string& saved) override {
      return !full && MemorySessionStorage::save_session(saved);
    }
    bool full = false;
  } storage;
  Device other;
  const auto another = std::make_unique<Online>(
      PlayerServices{.loop = loop,
                     .contracts = contracts(),
                     .content = content(),
                     .files = other.files,
                     .storage = &storage,
                     .features = features,
                     .open_browser = {},
                     .read_config = [this] { return ClientConfig{.api_url = address()}; },
                     .usable_authority = {}});
  another->api.configure(address());
  ASSERT_TRUE(finish(another->flow.boot(make_uuid())));
  Offers choice{around(other, nullptr),
                {.player = another->flow, .contracts = contracts(), .ads = nullptr, .settings = {}}};
  choice.follow({});
  // Only now, after the player has arrived. A yes that can't be saved is refused and changes
  // nothing. A no that can't be saved also returns false but holds at once, and off_unsaved()
  // remembers that it is still to be written, until a repeated no succeeds.
  storage.full = true;
  EXPECT_FALSE(choice.choose_measurement(true));
  EXPECT_FALSE(choice.measurement.opted_in());
  EXPECT_FALSE(choice.off_unsaved());
  storage.full = false;
  EXPECT_TRUE(choice.choose_measurement(true));
  storage.full = true;
  EXPECT_FALSE(choice.choose_measurement(false));
  EXPECT_FALSE(choice.measurement.opted_in());
  EXPECT_TRUE(choice.off_unsaved());
  storage.full = false;
  EXPECT_TRUE(choice.choose_measurement(false));
  EXPECT_FALSE(choice.off_unsaved());
}

TEST_F(Measurement, GoesOnAfterAResetInTheMiddleOfARequest) {
  offers.choose_measurement(true);
  turn();  // the question for leave is on its way
  ASSERT_TRUE(offers.measurement.busy());
  // The reset comes while an answer is still outstanding. The client must not stay busy with it:
  // twelve seconds later it has permission again and exactly one event has arrived.
  offers.measurement.reset();
  wait(12);
  EXPECT_TRUE(offers.measurement.permitted());
  EXPECT_EQ(told().size(), 1u);
}

TEST_F(Measurement, ABatchIsSentThreeTimesUnderOneKey) {
  offers.choose_measurement(true);
  // Permission comes first, because from here on only the path for events fails.
  ASSERT_TRUE(run_until([&] { return offers.measurement.permitted(); }));
  broken = EVENTS;
  answer_of_broken = {503, "{}"};
  wait(40);
  std::vector<std::string> keys;
  for (const HttpCall& call : calls)
    if (call.path == EVENTS) keys.push_back(call.headers.at("idempotency-key"));
  // Nine requests are three sendings with three tries each. The key stays the same through all of
  // them, so the receiver can tell a repetition from a new batch.
  EXPECT_EQ(keys.size(), 9u) << "each sending is tried three times";
  EXPECT_EQ(std::ranges::count(keys, keys.front()), std::ssize(keys));
}

TEST_F(Measurement, TellsOnlyWhatStandsInItsTable) {
  offers.choose_measurement(true);
  ASSERT_TRUE(run_until([&] { return offers.measurement.permitted(); }));
  ZrvMeasurementClient& client = offers.measurement;
  const std::string id = make_uuid();
  EXPECT_FALSE(client.enqueue("shot", Json::object()));
  // The properties have to fit exactly: here one is too many, next an id isn't a UUID, and then
  // the placement isn't a known one.
  EXPECT_FALSE(client.enqueue("result_shared", {{"match_id", id}, {"room", "AB23CD45"}}));
  EXPECT_FALSE(client.enqueue("result_shared", {{"match_id", "x"}}));
  EXPECT_FALSE(client.enqueue("ad_requested", {{"placement", "home"}, {"intent_id", id}}));
  // The last argument identifies the event, so a second one under the same id is refused.
  EXPECT_TRUE(client.enqueue("result_shared", {{"match_id", id}}, id));
  EXPECT_FALSE(client.enqueue("result_shared", {{"match_id", id}}, id)) << "once";
  // Starts at 1 for the event taken above. The loop ends only because the client refuses at some
  // point, at the latest with 100 taken.
  int taken = 1;
  while (client.enqueue("session_started", Json::object())) ++taken;
  EXPECT_LE(taken, 100);
  // Only the clock moves, without a turn of the loop, so the permission can't be renewed in
  // between and has to lapse by itself.
  clock.advance_ms(31000);
  EXPECT_FALSE(client.permitted()) << "leave is for half a minute";
}

}  // namespace
}  // namespace zrv
