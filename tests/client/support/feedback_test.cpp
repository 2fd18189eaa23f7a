// What players write, from the form to the backend and over the end of the program.
#include "client/support/feedback_screens.h"

#include "engine/ui/picker.h"
#include "engine/ui/scroll.h"
#include "engine/ui/text_field.h"
#include "tests/client/shop/shop_fixture.h"

namespace zrv {
namespace {

struct FeedbackTest : ShopTest {
  FeedbackTest() {
    navigator.set("feedback", [this] { screens.open_feedback(); });
  }
  std::string written() { return device.files.read(ZrvFeedbackQueue::FILE).value_or(""); }
  std::size_t arrived() { return records.all("feedback").size(); }
  std::string write(std::string_view what) {
    open("feedback");
    type("FeedbackText", what);
    press("Action_Send feedback");
    const auto& status = *screen.ui.find<Label>("FeedbackStatus");
    const Rect at = status.screen_rect();
    EXPECT_EQ(status.above<Scroll>()->screen_rect().meet(at), at) << "seen without scrolling";
    return status.text();
  }

  ZrvFeedbackQueue queue{loop, device.files, *player->player};
  FeedbackScreens screens{kit, economy, queue, [] { return false; }};
};

TEST_F(FeedbackTest, ArrivesAndIsAnswered) {
  EXPECT_EQ(write("  too short "), "Write at least 10 characters (up to 2000).");
  EXPECT_EQ(write("More rain on the Block, please."), "Sent. Thanks — the team reads every one.");
  EXPECT_EQ(arrived(), 1u);
  EXPECT_TRUE(queue.items().empty());
  press("Action_My feedback");
  EXPECT_EQ(text("FeedbackRow"), "Received · Suggestion\nMore rain on the Block, please.");
}

TEST_F(FeedbackTest, WhatIsWrittenSurvivesLeavingThePage) {
  const auto written = [&] { return screen.ui.find<TextField>("FeedbackText")->text(); };
  const auto kind = [&] { return screen.ui.find<Picker>("FeedbackKind")->chosen(); };
  open("feedback");
  screen.ui.find<Picker>("FeedbackKind")->choose(1);
  screen.ui.find<TextField>("FeedbackText")->grab_focus();
  screen.tree.input({.kind = InputEvent::Kind::text, .text = "It rained and I slipped."});
  press("Action_Back");
  Box& menu = frame.shell("MATCH");  // the match's menu has a form, too
  screens.add_form(menu, {.screen = "pause"});
  EXPECT_EQ(written(), "It rained and I slipped.");
  EXPECT_EQ(kind(), 1);
  button("Action_Send feedback").activate();
  open("home");
  open("feedback");
  EXPECT_EQ(written(), "") << "it is on its way";
  EXPECT_EQ(kind(), 0);
  EXPECT_EQ(arrived() + queue.items().size(), 1u);
}

TEST_F(FeedbackTest, WhoGoesOnWritingKeepsThat) {
  open("feedback");
  auto& field = *screen.ui.find<TextField>("FeedbackText");
  field.grab_focus();
  screen.tree.input({.kind = InputEvent::Kind::text, .text = "It rained and I slipped."});
  button("Action_Send feedback").activate();
  screen.tree.input({.kind = InputEvent::Kind::text, .text = " Twice."});
  settle();
  EXPECT_EQ(arrived(), 1u);
  EXPECT_EQ(field.text(), "It rained and I slipped. Twice.");
}

TEST_F(FeedbackTest, WaitsForAConnectionAndTheNextStart) {
  deaf = true;
  device.files.remove("session.json");
  write("It rained and I slipped.");
  for (int i = 0; i < 5; ++i) settle();
  EXPECT_TRUE(text("FeedbackStatus").starts_with("Saved on this phone.")) << text("FeedbackStatus");
  deaf = false;
  ZrvFeedbackQueue next(loop, device.files, *player->player);
  ASSERT_EQ(next.items().size(), 1u);
  const std::string key = next.items()[0].key;
  EXPECT_TRUE(finish(player->player->ensure_connected()));
  spoiled.push_back({"/v1/feedback", {503, "{}"}});  // stored, but the answer gets lost
  clock.advance_ms(ZrvFeedbackQueue::RETRY_MS);
  settle();
  clock.advance_ms(2000);
  settle();
  EXPECT_TRUE(next.items().empty());
  EXPECT_EQ(arrived(), 1u) << "once, by its key " << key;
}

TEST_F(FeedbackTest, IsSentOnceAlthoughItCouldNotBeSaved) {
  deaf = true;
  std::filesystem::create_directories(device.files.path(ZrvFeedbackQueue::FILE));  // as if the disk was full
  write("It rained and I slipped.");
  for (int i = 0; i < 5; ++i) settle();
  EXPECT_TRUE(text("FeedbackStatus").starts_with("This device is too full")) << text("FeedbackStatus");
  EXPECT_EQ(screen.ui.find<TextField>("FeedbackText")->text(), "") << "or he would send it once more";
  std::filesystem::remove(device.files.path(ZrvFeedbackQueue::FILE));
  clock.advance_ms(ZrvFeedbackQueue::RETRY_MS);
  settle();
  EXPECT_EQ(parse_json(written())->size(), 1u) << "saved once there is room";
  deaf = false;
  open("account");
  run_until([done = std::make_shared<Task<>>(queue.flush())] { return done->done(); });
  EXPECT_EQ(arrived(), 1u);
}

TEST_F(FeedbackTest, OneThatCanNeverBeSentHoldsUpNobody) {
  open("account");
  queue.enqueue({{"kind", 5}});
  queue.enqueue(
      {{"kind", "bug"}, {"text", "Long enough."}, {"platform", "a"}, {"app_version", "1"}, {"build", "1"}});
  run_until([done = std::make_shared<Task<>>(queue.flush())] { return done->done(); });
  EXPECT_EQ(queue.items().size(), 1u);
  EXPECT_EQ(arrived(), 1u);
  broken = "/v1/feedback";
  answer_of_broken = {422, R"({"code":"banned"})"};
  EXPECT_EQ(write("Let me speak, I say."), "This account can't send feedback right now.");
}

TEST_F(FeedbackTest, ADamagedFileIsKept) {
  ASSERT_TRUE(device.files.write(ZrvFeedbackQueue::FILE, "[{\"key\""));
  ZrvFeedbackQueue next(loop, device.files, *player->player);
  next.enqueue({{"kind", "bug"}});
  EXPECT_EQ(device.files.read("feedback-queue.damaged.json"), "[{\"key\"");
  EXPECT_EQ(parse_json(written())->size(), 1u);
}

}  // namespace
}  // namespace zrv
