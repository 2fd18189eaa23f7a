#include "client/support/safety_panel.h"

#include <gtest/gtest.h>

#include "base/random.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"
#include "tests/client/services.h"

namespace zrv {
namespace {

struct SafetyPanelTest : testing::Test {
  SafetyPanelTest() {
    panel.configure(me, [this](SafetyRequest request) {
      sent.push_back(request);
      return answer();
    });
    EXPECT_TRUE(panel.set_context(context()));
  }
  Task<SafetyOutcome> answer() {
    Future<SafetyOutcome> coming = promise.future();
    co_return co_await coming;
  }
  SafetyContext context() const {
    return {.id = match, .captured_ms = services.clock.ms(), .roster = {{me}, {ace}, {bot, false}}};
  }
  std::string text(const char* name) { return screen.ui.find<Label>(name)->text(); }
  Button& button(const char* name) { return *screen.ui.find<Button>(name); }
  // The last request gets this answer.
  void resolve(SafetyOutcome outcome) {
    Promise<SafetyOutcome> old = std::exchange(promise, {});
    old.resolve(outcome);
    services.loop.turn();
    screen.frame();
  }

  const std::string me = make_uuid(), ace = make_uuid(), bot = make_uuid(), match = make_uuid();
  TestServices services;
  Screen screen{{800, 600}};
  Button& invoker = screen.ui.add<Button>("Invoker");
  ZrvSafetyPanel& panel = screen.ui.add<ZrvSafetyPanel>(services.all);
  Promise<SafetyOutcome> promise;
  std::vector<SafetyRequest> sent;
};

TEST_F(SafetyPanelTest, ARetryRepeatsTheSameReport) {
  invoker.focus_mode = FocusMode::all;
  ASSERT_TRUE(panel.open_for(ace, SafetyAction::report, &invoker, "Ace · BLUE"));
  EXPECT_EQ(text("Title"), "Report Ace · BLUE");
  EXPECT_TRUE(button("Cancel").has_focus());
  button("Reason1").activate();
  button("Confirm").activate();
  ASSERT_EQ(sent.size(), 1u);
  EXPECT_EQ(sent[0].reason, "harassment");
  EXPECT_TRUE(button("Confirm").disabled() && button("Reason0").disabled());

  services.clock.advance_ms(ZrvSafetyPanel::REQUEST_MAX_MS);
  screen.frame();
  EXPECT_TRUE(text("Status").starts_with("Request may have reached"));
  EXPECT_TRUE(button("Confirm").disabled()) << "its answer may still come";
  resolve(SafetyOutcome::retryable);
  EXPECT_EQ(button("Confirm").text(), "Retry same request");
  button("Cancel").activate();
  EXPECT_FALSE(panel.shown());
  EXPECT_TRUE(invoker.has_focus());

  ASSERT_TRUE(panel.open_for(ace, SafetyAction::report));
  button("Confirm").activate();
  ASSERT_EQ(sent.size(), 2u);
  EXPECT_EQ(sent[1].reference, sent[0].reference);
  EXPECT_EQ(sent[1].reason, "harassment");
  panel.close_panel();  // closing cancels nothing
  resolve(SafetyOutcome::acknowledged);
  ASSERT_TRUE(panel.open_for(ace, SafetyAction::report));
  EXPECT_EQ(text("Status"), "Report received. Thank you.");
}

TEST_F(SafetyPanelTest, AReasonThatWasNotSentIsForgotten) {
  panel.open_for(ace, SafetyAction::report);
  button("Reason2").activate();
  button("Cancel").activate();
  panel.open_for(ace, SafetyAction::report);
  EXPECT_TRUE(button("Reason0").on());
}

TEST_F(SafetyPanelTest, APhoneShowsWhatBecameOfAReport) {
  screen.ui.show_on({.pixels = {844, 390}}, 1.0f);
  const auto in_sight = [&](const char* name) {
    const auto& label = *screen.ui.find<Label>(name);
    const Rect at = label.screen_rect();
    return label.above<Scroll>()->screen_rect().meet(at) == at;
  };
  panel.open_for(ace, SafetyAction::report);
  screen.frame();
  EXPECT_TRUE(in_sight("Title"));
  button("Confirm").activate();
  resolve(SafetyOutcome::acknowledged);
  EXPECT_TRUE(in_sight("Status"));
}

TEST_F(SafetyPanelTest, NamesOnlyPeopleWhomThePlayerHasJustMet) {
  EXPECT_FALSE(panel.open_for(me, SafetyAction::block));
  EXPECT_FALSE(panel.open_for(bot, SafetyAction::block));
  EXPECT_FALSE(panel.open_for(make_uuid(), SafetyAction::block));
  SafetyContext room = context();
  room.kind = SafetyContext::Kind::room;
  ASSERT_TRUE(panel.set_context(room));
  EXPECT_FALSE(panel.open_for(ace, SafetyAction::report)) << "nobody has played there";
  EXPECT_TRUE(panel.open_for(ace, SafetyAction::block));

  services.clock.advance_ms(ZrvSafetyPanel::CONTEXT_MAX_MS + 1);
  screen.frame();
  EXPECT_TRUE(text("Status").starts_with("Player context expired"));
  EXPECT_FALSE(panel.open_for(ace, SafetyAction::block));
  EXPECT_FALSE(panel.set_context(room));

  SafetyContext twice = context(), strangers = context(), crowd = context();
  twice.roster.push_back({ace});
  strangers.roster.erase(strangers.roster.begin());
  while (crowd.roster.size() < 9) crowd.roster.push_back({make_uuid()});
  for (const SafetyContext& wrong : {twice, strangers, crowd}) EXPECT_FALSE(panel.set_context(wrong));
}

TEST_F(SafetyPanelTest, AnAnswerForTheLastPlayerIsDropped) {
  panel.open_for(ace, SafetyAction::block);
  button("Confirm").activate();
  panel.configure(ace, {});
  EXPECT_FALSE(panel.shown());
  resolve(SafetyOutcome::acknowledged);
  ASSERT_TRUE(panel.set_context(context()));
  ASSERT_TRUE(panel.open_for(me, SafetyAction::block));
  button("Confirm").activate();
  EXPECT_TRUE(text("Status").starts_with("Safety service unavailable"));
}

}  // namespace
}  // namespace zrv
