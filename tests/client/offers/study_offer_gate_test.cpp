/*
 * Follows the gate that decides by a study whether a player gets the offer. With a result set and
 * the study active it asks the backend for the measurement context and then for the player's side,
 * and its reason goes from study_pending either to an empty word, which allows the offer, or to
 * the cause of its absence. The fixture ties the gate's tick() to the loop's frames, so it gets on
 * as the loop turns.
 */
#include "client/offers/study_offer_gate.h"

#include "tests/client/offers/offers_fixture.h"

namespace zrv {
namespace {

constexpr const char* CONTEXT = "/v1/measurement/context";
constexpr const char* ASSIGNMENT = "/v1/experiments/offers.1/assignment";

struct Study : OffersTest {
  // What the backend says of a player who takes part, for so many seconds.
  Json context(int seconds) const {
    // Counted from the test's clock, so a negative number gives a moment already past.
    const std::time_t end = static_cast<std::time_t>(clock.unix_seconds()) + seconds;
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%SZ", std::gmtime(&end));
    return {{"analytics_allowed", true},
            {"player_key", "k"},
            {"play_session_id", online->flow.session->play_session_id},
            {"policy_version", "1"},
            {"expires_at", text},
            {"experiment_id", "offers.1"}};
  }
  static HttpAnswer arm(const char* name, const char* study = "offers.1") {
    return {200, to_text({{"experiment_id", study}, {"arm", name}})};
  }
  // Ends at the gate's next word.
  std::string_view word() {
    run_until([&] { return gate.reason() != "study_pending"; }, 300);
    return gate.reason();
  }

  Device device;
  std::unique_ptr<Online> online = arrive(device);
  bool measured = true;
  ZrvStudyOfferGate gate{online->flow, clock, [this] { return measured; }};
  const Connection frames = loop.frame.connect([this](double) { gate.tick(); });
};

TEST_F(Study, LeavesTheOfferAwayOnOneSideOnly) {
  // The experiment's id becomes part of the assignment's path, where a slash would name another
  // place.
  Json foreign = context(30), wordy = context(30);
  foreign["play_session_id"] = make_uuid();
  wordy["experiment_id"] = "offers/1";
  const struct {
    const char* name;
    Json context;
    HttpAnswer assignment;
    std::string_view reason;
  } cases[] = {
      {"with", context(30), arm("fixed_offer"), ""},
      {"without", context(30), arm("no_offer"), "study_control"},
      {"unknown side", context(30), arm("both"), "study_unavailable"},
      {"another study", context(30), arm("fixed_offer", "offers.2"), "study_unavailable"},
      {"no answer", context(30), {404, "{}"}, "study_unavailable"},
      {"too long", context(60), {}, "study_permission"},
      {"too late", context(-1), {}, "study_permission"},
      {"another session", foreign, {}, "study_permission"},
      {"no name", wordy, {}, "study_unavailable"},
  };
  gate.set_active(true);
  for (const auto& c : cases) {
    spoiled = {{CONTEXT, {200, to_text(c.context)}}};
    // An empty body means that the gate should stop at the context, so no second answer is
    // prepared. That spoiled is empty afterwards shows that each prepared answer was used.
    if (!c.assignment.body.empty()) spoiled.push_back({ASSIGNMENT, c.assignment});
    gate.set_result(make_uuid());
    EXPECT_EQ(word(), c.reason) << c.name;
    EXPECT_TRUE(spoiled.empty()) << c.name;
    gate.reset();
  }
}

TEST_F(Study, AsksAgainOnlyWhenSomethingHasChanged) {
  gate.set_result(make_uuid());
  turn(1000);
  EXPECT_EQ(count(CONTEXT), 0) << "no study, no question";
  gate.set_active(true);
  spoiled = {{CONTEXT, {404, "{}"}}};
  EXPECT_EQ(word(), "study_unavailable");
  // Shortly before the retry time is over nothing new has been asked; retry() below does not wait
  // for the rest.
  turn(ZrvStudyOfferGate::RETRY_MS - 1000);
  EXPECT_EQ(count(CONTEXT), 1);
  spoiled = {{CONTEXT, {200, to_text(context(30))}}, {ASSIGNMENT, arm("fixed_offer")}};
  gate.retry();
  EXPECT_EQ(word(), "");
  // A changed permission throws away the answer already given: the gate is pending again and asks
  // a third time, and although the context allows measuring it ends without permission.
  measured = false;
  spoiled = {{CONTEXT, {200, to_text(context(30))}}};
  turn();
  EXPECT_EQ(gate.reason(), "study_pending");
  EXPECT_EQ(word(), "study_permission");
  EXPECT_EQ(count(CONTEXT), 3);
}

}  // namespace
}  // namespace zrv
