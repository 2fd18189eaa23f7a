#include <gmock/gmock.h>

#include <algorithm>

#include "client/hud/banner.h"
#include "client/hud/bar.h"
#include "client/hud/call_status_cards.h"
#include "client/hud/caption_line.h"
#include "client/hud/combat_hud.h"
#include "client/hud/kill_feed.h"
#include "client/menu/colors.h"
#include "engine/ui/scroll.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

using namespace ZrvHudWidgets;
using testing::ElementsAre;

struct Hud : Screen {
  void wait(std::int64_t ms) {
    clock.advance_ms(ms);
    frame(static_cast<double>(ms) / 1000.0);
  }
  ManualClock clock;
};

TEST(Bar, ShowsWhatWasJustLost) {
  Hud hud;
  auto& bar = hud.ui.add<Bar>("Bar", Color{});
  bar.set_value(0.4f);
  EXPECT_FLOAT_EQ(bar.ghost(), 1.0f);
  hud.wait(500);
  EXPECT_FLOAT_EQ(bar.ghost(), 0.7f);
  hud.wait(600);
  EXPECT_FLOAT_EQ(bar.ghost(), 0.4f);
  bar.set_value(0.9f);
  EXPECT_FLOAT_EQ(bar.ghost(), 0.9f) << "what is won leaves no trail";
}

TEST(KillFeed, KeepsFiveLinesForSixSeconds) {
  Hud hud;
  auto& feed = hud.ui.add<KillFeed>(hud.clock);
  for (int i = 0; i < 6; ++i) feed.push({FeedEntry::Kill{.killer = std::to_string(i)}}, 14.0f);
  hud.frame();
  ASSERT_EQ(feed.controls().size(), 5u);
  EXPECT_EQ(feed.find<RichLine>("Line")->runs()[0].text, "1");
  hud.wait(4900);
  EXPECT_FLOAT_EQ(feed.controls()[0]->opacity, 1.0f);
  hud.wait(600);
  EXPECT_FLOAT_EQ(feed.controls()[0]->opacity, 0.5f);
  hud.wait(600);
  EXPECT_TRUE(feed.empty());
}

TEST(KillFeed, WhoDroppedThePlayerStaysUntilHeIsBack) {
  Hud hud;
  auto& feed = hud.ui.add<KillFeed>(hud.clock);
  feed.push({FeedEntry::Kill{.killer = "Marlo"}, true, true}, 14.0f);
  feed.set_down(true);
  for (int i = 0; i < 7; ++i) {
    hud.wait(1000);
    feed.push({FeedEntry::Kill{.killer = std::to_string(i)}}, 14.0f);
  }
  hud.frame();
  const auto last = [&] { return feed.controls().back()->find<RichLine>("Line")->runs()[0].text; };
  EXPECT_EQ(last(), "Marlo");
  EXPECT_FLOAT_EQ(feed.controls().back()->opacity, 1.0f);
  feed.set_down(false);
  hud.wait(6100);
  EXPECT_TRUE(feed.empty());
}

TEST(KillFeed, ShowsNoHalfLines) {
  Hud hud;
  auto& viewport = hud.ui.add<Scroll>("Viewport");
  auto& feed = viewport.add<KillFeed>(hud.clock);
  for (const char* name : {"first", "second", "third"}) feed.push({FeedEntry::Kill{.killer = name}}, 14.0f);
  const auto shown = [&](float height) {
    viewport.set_rect({{0.0f, 0.0f}, {300.0f, height}});
    for (int i = 0; i < 3; ++i) hud.frame();
    return std::ranges::count_if(feed.controls(), [](const Control* row) { return row->shown(); });
  };
  EXPECT_EQ(shown(200.0f), 3);
  EXPECT_EQ(shown(80.0f), 2);
  EXPECT_EQ(shown(10.0f), 1);
  EXPECT_TRUE(feed.controls().back()->shown()) << "the newest";
  EXPECT_EQ(shown(200.0f), 3) << "there is room again";
}

// Room and names as on a phone of 568 x 320.
TEST(KillFeed, TheNewestIsReadWhole) {
  Hud hud;
  auto& viewport = hud.ui.add<Scroll>("Viewport");
  viewport.set_rect({{0.0f, 0.0f}, {160.0f, 36.0f}});
  auto& feed = viewport.add<KillFeed>(hud.clock);
  feed.row_margin = {6.0f, 3.0f};
  feed.push({FeedEntry::Kill{.killer = "Nightbus", .victim = "You", .tag = "PARTY"}, true, true}, 13.0f);
  for (int i = 0; i < 3; ++i) hud.frame();
  EXPECT_LE(viewport.content_length(), 36);
}

TEST(CallStatusCards, ShowNoHalfCards) {
  Hud hud;
  auto& cards = hud.ui.add<CallStatusCards>(hud.clock);
  cards.show();
  const CallStatusRow row{"YOUR DRIVE-BY IS ROLLING  10", GOLD, 0.5f, false};
  cards.show_rows({row, row, row});
  const auto seen = [&](float height) {
    cards.set_rect({{0.0f, 0.0f}, {300.0f, height}});
    for (int i = 0; i < 3; ++i) hud.frame();
    const auto& stack = *cards.find<Control>("CallStatusStack");
    return std::ranges::count_if(stack.controls(), [](const Control* card) { return card->opacity > 0.0f; });
  };
  EXPECT_EQ(seen(200.0f), 3);
  EXPECT_EQ(seen(85.0f), 2);
  EXPECT_EQ(seen(200.0f), 3);
}

TEST(KillFeed, NamesArePlainText) {
  const auto line = [](const FeedEntry& entry) {
    std::string text;
    for (const RichLine::Run& run : feed_line(entry)) text += run.text;
    return text;
  };
  EXPECT_EQ(
      line({FeedEntry::Kill{
          .killer = "Marlo", .victim = "[b]Q", .cause = Cause::mounted, .tag = "[RUN", .taunt = "Bye."}}),
      "[RUN] Marlo  MOUNTED MG  [b]Q  “Bye.”");
  EXPECT_EQ(line({FeedEntry::Call{CallIn::driveby, "Quince", Team::blue}}), "Quince called DRIVE-BY");
  EXPECT_EQ(feed_line({FeedEntry::Kill{.killer = "The street"}})[0].color, team_color(Team::none));
}

TEST(Banner, ComesWithAPunchAndGoes) {
  Hud hud;
  auto& banner = hud.ui.add<Banner>(hud.clock);
  banner.show_text("RED TOOK THE MARKET", RED, 40.0f);
  EXPECT_FLOAT_EQ(banner.scale, 1.25f);
  hud.wait(200);
  EXPECT_FLOAT_EQ(banner.scale, 1.0f);
  hud.wait(2100);
  EXPECT_FLOAT_EQ(banner.opacity, 0.5f);
  banner.show_text("BLUE TOOK IT BACK", BLUE, 40.0f);
  hud.wait(2100);
  EXPECT_EQ(banner.text(), "BLUE TOOK IT BACK") << "its time began anew";
  hud.wait(600);
  EXPECT_EQ(banner.text(), "");
}

TEST(Banner, TwoAtOnceAreReadOneAfterTheOther) {
  Hud hud;
  auto& banner = hud.ui.add<Banner>(hud.clock);
  banner.show_text("WE TOOK THE MARKET", RED, 40.0f);
  banner.show_text("WE TOOK THE JUNCTION", RED, 40.0f);
  EXPECT_EQ(banner.text(), "WE TOOK THE MARKET");
  hud.wait(700);
  EXPECT_EQ(banner.text(), "WE TOOK THE JUNCTION");
  hud.wait(2000);
  EXPECT_EQ(banner.text(), "WE TOOK THE JUNCTION");
}

TEST(Banner, TheLongestNewsFitTheSmallestPhone) {
  Hud hud;
  auto& banner = hud.ui.add<Banner>(hud.clock);
  banner.set_rect({{0.0f, 0.0f}, {160.0f, 30.0f}});
  banner.show_text("SOMEBODY SNITCHED · YOU'RE ON THEIR MAP", RED, 28.0f);
  EXPECT_LE(banner.written().size.x, banner.size().x);
}

TEST(CaptionLine, OnlyTheEssentialReachesWhoWantsNoCaptions) {
  Hud hud;
  auto& caption = hud.ui.add<CaptionLine>(hud.clock);
  caption.announce("Nice hat.", 2.0, false);
  caption.set_captions(false);
  EXPECT_EQ(caption.text(), "");
  caption.announce("Nice hat.", 2.0, false);
  EXPECT_EQ(caption.text(), "");
  caption.announce("Overheated", 1.6, true);
  hud.wait(1600);
  EXPECT_EQ(caption.text(), "Overheated");
  hud.wait(1);
  EXPECT_EQ(caption.text(), "");
}

TEST(CombatHud, LifeAndArmorShareTheirLane) {
  const VitalsLane lane = split_vitals({{10, 50}, {300, 12}});
  EXPECT_FLOAT_EQ(lane.health.size.x, 171.0f);
  EXPECT_FLOAT_EQ(lane.armor.left(), 185.2f);
  EXPECT_FLOAT_EQ(lane.armor.size.x, 124.8f);
}

struct Vested : Hud {
  Bar& health = ui.add<Bar>("Health", Color{});
  Bar& armor = ui.add<Bar>("Armor", Color{});
  Label& text = ui.add<Label>("Text", "♥ 100");
  ZrvCombatHud& vitals = ui.add<ZrvCombatHud>(clock, health, armor, text);
};

TEST(CombatHud, ArmorBreaksOnceAndOnlyInAFight) {
  struct Row {
    const char* name;
    Vitals before, after;
    bool breaks;
  };
  const Row rows[] = {
      {"shot off", {.life_id = 1, .alive = true, .armor = 25}, {.life_id = 1, .alive = true}, true},
      {"never had any", {.life_id = 1, .alive = true}, {.life_id = 1, .alive = true}, false},
      {"died", {.life_id = 1, .alive = true, .armor = 25}, {.life_id = 1}, false},
      {"came back without", {.life_id = 1, .alive = true, .armor = 25}, {.life_id = 2, .alive = true}, false},
  };
  for (const Row& row : rows) {
    Vested hud;
    hud.vitals.update(row.before);
    EXPECT_EQ(hud.vitals.update(row.after), row.breaks) << row.name;
    EXPECT_FALSE(hud.vitals.update(row.after)) << row.name;
  }
}

}  // namespace
}  // namespace zrv
