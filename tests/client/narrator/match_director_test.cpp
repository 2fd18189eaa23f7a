#include "client/narrator/match_director.h"

#include <gtest/gtest.h>

#include "base/text.h"
#include "client/hud/banner.h"
#include "client/hud/caption_line.h"
#include "client/hud/kill_feed.h"
#include "tests/base/temporary_folder.h"
#include "tests/client/services.h"
#include "tests/sim/test_match.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

struct Played : PlayedMatch {
  explicit Played(Mode mode) : play(mode) {}

  const ZrvMatch& match() const override { return play.match; }
  const ZrvActor* fighter() const override { return own; }
  const Whereabouts& whereabouts() const override { return places; }
  Signal<ConfirmedEvent>& confirmed_event() override { return play.match.confirmed_event; }
  int next_tick() const override { return play.match.tick + 1; }
  void act(const Command&) override {}
  void frame(double, double) override {}

  TestMatch play;
  const ZrvActor* own = &play.add(Team::red, {0, 0, 0});
  Whereabouts places{play.match};
};

// The player is 1 and red, 2 is his mate, 3 and 4 are blue.
struct Directed {
  explicit Directed(Mode mode = Mode::tdm) : played(mode) {
    for (const Team team : {Team::red, Team::blue, Team::blue}) played.play.add(team, {5, 0, 0}, true);
    heard.push_back(
        director.banner.connect([this](const std::string& text, const Color&) { banner = text; }));
    heard.push_back(director.feed.connect([this](const FeedEntry& entry) { feed.push_back(entry); }));
    heard.push_back(narrator.line_started.connect(
        [this](const std::string& id, const std::string&) { lines.push_back(id); }));
  }
  ZrvMatch& match() { return played.play.match; }
  ZrvActor& own() { return *match().get_actor(1); }
  void frame() { tree.frame(0.01); }
  // Whoever speaks comes to his end.
  void wait(int ms = 10000) {
    frame();
    services.clock.advance_ms(ms);
    services.mixer.skip(10.0);
    frame();
    lines.clear();
  }
  // What the big words say of it.
  std::string on(EventDetails details, int later_ms = 10000) {
    wait(later_ms);
    banner.clear();
    ++match().tick;
    ++match().call_sequence;
    if (const auto* kill = std::get_if<KillEvent>(&details)) ++match().get_actor(kill->victim)->life_id;
    match().emit(std::move(details));
    return banner;
  }
  std::string kill(int victim, int streak, int later_ms = 10000, Cause cause = Cause::rifle) {
    return on(KillEvent{.killer = 1, .victim = victim, .cause = cause, .streak = streak}, later_ms);
  }
  bool said(std::string_view line) { return std::ranges::count(lines, line) > 0; }

  TestServices services;
  SceneTree tree;
  Played played;
  ZrvNarrator& narrator = tree.root().add<ZrvNarrator>(services.all);
  ZrvMatchDirector& director = tree.root().add<ZrvMatchDirector>(services.all, played, narrator);
  std::string banner;
  std::vector<FeedEntry> feed;
  std::vector<std::string> lines;
  std::vector<Connection> heard;
};

TEST(MatchDirector, PraisesThePlayersKills) {
  Directed match;
  EXPECT_EQ(match.kill(3, 1), "");
  EXPECT_TRUE(match.said("first_blood"));
  EXPECT_EQ(match.kill(4, 2, 4400), "DOUBLE KILL");
  EXPECT_EQ(match.kill(3, 3, 4400), "DOUBLE KILL") << "the first one is too long ago";
  EXPECT_EQ(match.kill(4, 4, 50), "TRIPLE KILL");
  EXPECT_EQ(match.kill(3, 5, 50), "RAMPAGE");
  EXPECT_EQ(match.kill(4, 5), "") << "a kill that doesn't count is no second rampage";
  EXPECT_EQ(match.kill(4, 6, 10000, Cause::grenade), "");
  EXPECT_TRUE(match.said("grenade_kill"));
  EXPECT_EQ(match.kill(4, 7), "RUNNING " + match.match().arena.map().place_name);
  EXPECT_EQ(match.kill(4, 10), "UNTOUCHABLE");

  match.on(KillEvent{.killer = 3, .victim = 1, .streak = 1});
  EXPECT_EQ(match.kill(4, 1), "");
  EXPECT_EQ(match.kill(3, 2), "PAYBACK");
  EXPECT_TRUE(match.said("revenge"));
  EXPECT_EQ(match.kill(3, 3), "") << "once";
  EXPECT_EQ(match.on(KillEvent{.killer = 2, .victim = 3, .streak = 5}), "") << "somebody else's";
}

TEST(MatchDirector, FeedsWhoDroppedWhom) {
  Directed match;
  match.match().get_actor(3)->display_name = "Ace";
  match.on(KillEvent{.killer = 3, .victim = 1, .cause = Cause::mounted});
  const auto& first = std::get<FeedEntry::Kill>(match.feed.back().what);
  EXPECT_EQ(first.killer, "Ace");
  EXPECT_EQ(first.killer_team, Team::blue);
  EXPECT_EQ(first.victim, "You");
  EXPECT_TRUE(match.feed.back().local);
  match.on(KillEvent{.victim = 2, .cause = Cause::barrel});
  EXPECT_EQ(std::get<FeedEntry::Kill>(match.feed.back().what).killer, "The street");
  EXPECT_FALSE(match.feed.back().local);
  EXPECT_FALSE(match.said("first_blood")) << "it was, before";
}

TEST(MatchDirector, KnowsNoTeamsWhereEverybodyFightsForHimself) {
  Directed match(Mode::ffa);
  match.on(KillEvent{.killer = 3, .victim = 1});
  const auto& kill = std::get<FeedEntry::Kill>(match.feed.back().what);
  EXPECT_EQ(kill.killer_team, Team::none);
  EXPECT_EQ(kill.victim_team, Team::none);
  match.on(CallInEvent{.call = CallIn::snitch, .team = Team::blue, .actor_id = 3});
  EXPECT_EQ(std::get<FeedEntry::Call>(match.feed.back().what).caller_team, Team::none);
}

TEST(MatchDirector, TellsWhoseCallItIs) {
  const struct {
    Mode mode;
    int caller;
    Team team;
    const char *banner, *line;
  } cases[] = {{Mode::tdm, 2, Team::red, "DRIVE-BY ROLLING OUT", "driveby_ours"},
               {Mode::tdm, 3, Team::blue, "DRIVE-BY! GET OFF THE STREET", "driveby_theirs"},
               {Mode::ffa, 1, Team::red, "DRIVE-BY ROLLING OUT", "driveby_ours"},
               {Mode::ffa, 2, Team::red, "DRIVE-BY! GET OFF THE STREET", "driveby_theirs"}};
  for (const auto& c : cases) {
    Directed match(c.mode);
    EXPECT_EQ(match.on(CallInEvent{.call = CallIn::driveby, .team = c.team, .actor_id = c.caller}), c.banner);
    EXPECT_TRUE(match.said(c.line)) << c.line;
    EXPECT_EQ(match.feed.back().local, c.caller == 1);
  }
}

TEST(MatchDirector, TellsOfCornersAndOfWhatThePlayerPicksUp) {
  Directed match(Mode::turf);
  EXPECT_TRUE(match.on(CaptureEvent{.zone = 1, .team = Team::red}).starts_with("WE TOOK "));
  EXPECT_TRUE(match.on(CaptureEvent{.zone = 1, .team = Team::blue}).starts_with("THEY TOOK "));
  EXPECT_EQ(match.on(PickupEvent{.item = PickupEvent::Item::shoes, .actor_id = 1}), "RUNNING SHOES · 60s");
  EXPECT_EQ(match.on(PickupEvent{.item = PickupEvent::Item::rpg, .actor_id = 2}), "");
}

TEST(MatchDirector, FollowsScoreClockAndEnd) {
  Directed match;
  match.frame();
  EXPECT_EQ(match.banner, "BODY THE OTHER CREW");
  const auto score = [&](int red, int blue) {
    match.wait();
    match.match().red_score = red;
    match.match().blue_score = blue;
    match.frame();
    return match.lines.empty() ? "" : match.lines.back();
  };
  EXPECT_EQ(score(3, 0), "");
  EXPECT_EQ(score(9, 10), "lead_lost");
  EXPECT_EQ(score(10, 10), "");
  EXPECT_EQ(score(11, 10), "lead_taken");
  EXPECT_EQ(score(12, 10), "");

  match.match().active_ticks = 420 * ZrvRules::HZ - 1;
  match.wait();
  EXPECT_EQ(match.banner, "BODY THE OTHER CREW");
  ++match.match().active_ticks;
  match.frame();
  EXPECT_EQ(match.banner, "ONE MINUTE LEFT");
  match.wait();
  match.match().phase = Phase::finishing;
  match.frame();
  EXPECT_TRUE(match.said("win"));
  match.wait();
  match.frame();
  EXPECT_FALSE(match.said("win"));
}

TEST(MatchDirector, AnnouncesACallEachTimeItIsThere) {
  Directed match;
  const auto ready = [&](int streak, int used) {
    match.wait();
    match.own().streak = streak;
    match.own().streak_used = used;
    match.frame();
    return match.said("ready_snitch");
  };
  EXPECT_FALSE(ready(2, 0));
  EXPECT_TRUE(ready(3, 0));
  EXPECT_FALSE(ready(4, 0));
  EXPECT_FALSE(ready(4, ZrvRules::call_in_mask(CallIn::snitch)));
  EXPECT_FALSE(ready(0, 0));
  EXPECT_TRUE(ready(3, 0));
}

TEST(MatchDirector, OffersNoCallThatIsAlreadyMade) {
  for (const bool made : {false, true}) {
    Directed match;
    match.wait();
    match.narrator.say("first_blood");
    match.own().streak = 3;
    match.frame();
    if (made) match.own().streak_used = ZrvRules::call_in_mask(CallIn::snitch);
    match.frame();
    match.services.mixer.skip(10.0);
    match.frame();
    EXPECT_EQ(match.said("ready_snitch"), !made);
  }
}

TEST(MatchDirector, KnowsWhoHasWonBeforeTheResultIsThere) {
  const struct {
    const char* name;
    std::array<int, 4> kills;
    const char* outcome;
  } cases[] = {{"the player", {7, 5, 5, 0}, "win"},
               {"another", {5, 5, 7, 0}, "lose"},
               {"nobody", {5, 1, 5, 0}, "draw"}};
  for (const auto& c : cases) {
    Directed match(Mode::ffa);
    for (int i = 0; i < 4; ++i)
      match.match().get_actor(i + 1)->kills = c.kills.at(static_cast<std::size_t>(i));
    match.match().phase = Phase::finishing;
    match.frame();
    EXPECT_TRUE(match.said(c.outcome)) << c.name;
  }
}

TEST(MatchDirector, SaysNothingAfterTheOutcome) {
  for (const bool over : {false, true}) {
    Directed match;
    match.wait();
    match.narrator.say("first_blood");
    match.narrator.say("capture");
    if (over) match.match().phase = Phase::finishing;
    match.frame();
    match.services.mixer.skip(10.0);
    match.frame();
    EXPECT_EQ(match.said("draw"), over);
    EXPECT_EQ(match.said("capture"), !over);
  }
}

TEST(MatchDirector, WhoComesLateHearsNoOldNews) {
  Directed match;
  match.match().get_actor(3)->kills = 4;
  match.match().active_ticks = 450 * ZrvRules::HZ;
  match.frame();
  EXPECT_EQ(match.banner, "BODY THE OTHER CREW");
  match.on(KillEvent{.killer = 3, .victim = 2});
  EXPECT_FALSE(match.said("first_blood"));
}

TEST(MatchDirector, IsReadInTheHud) {
  const TemporaryFolder folder;
  PlayedGame game{folder.path()};
  game.start_alone();
  game.run(0.1);
  const UiRoot& ui = game.app.display().ui();
  EXPECT_EQ(ui.find<ZrvHudWidgets::Banner>("Banner")->text(), "BODY THE OTHER CREW");
  const std::string& caption = ui.find<CaptionLine>("Caption")->text();
  EXPECT_FALSE(caption.empty());
  EXPECT_EQ(caption, upper_case(caption));
  game.match().emit(CallInEvent{.actor_id = game.fighter().actor_id});
  EXPECT_FALSE(ui.find<ZrvHudWidgets::KillFeed>("KillFeed")->empty());
}

}  // namespace
}  // namespace zrv
