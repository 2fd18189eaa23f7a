// Whole matches of eight bots on the shipped map.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <map>

#include "tests/sim/shipped_content.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

constexpr int STUCK_TICKS = 150;

// Finds bots that have somewhere to go and don't get away from where they are.
class StuckWatch {
 public:
  void look(const ZrvMatch& match) {
    for (const auto& actor : match.actors) {
      const BotMemory* memory = match.bots.memory(actor->actor_id);
      Place& place = places_[actor->actor_id];
      const bool stays = actor->alive() && memory && !memory->path.empty() && actor->cover_id < 0 &&
                         glm::distance(actor->position(), place.at) < 1.0;
      if (!stays) place = {actor->position(), match.tick};
      longest_ = std::max(longest_, match.tick - place.since);
    }
  }
  int longest() const { return longest_; }

 private:
  struct Place {
    Vec3 at{0.0};
    int since = 0;
  };
  std::map<int, Place> places_;
  int longest_ = 0;
};

TEST(BotMatch, IsPlayedToAResultAndNobodyGetsStuck) {
  for (const Mode mode : ZrvModes::IDS)
    for (const Difficulty tier : {Difficulty::easy, Difficulty::normal, Difficulty::hard}) {
      ZrvMatch match(shipped_content(), {.mode = mode});
      match.bots.set_difficulty(tier);
      match.spawn("", Team::red, true);
      match.fill_bots();
      match.phase = Phase::active;
      StuckWatch watch;
      while (!match.result) {
        match.step();
        watch.look(match);
      }
      SCOPED_TRACE(std::string(text(mode)) + " " + std::string(text(tier)));
      EXPECT_LE(watch.longest(), STUCK_TICKS);
      int deaths = 0, captures = 0;
      for (const auto& actor : match.actors) {
        deaths += actor->deaths;
        captures += actor->captures;
      }
      EXPECT_GE(deaths, 15);
      EXPECT_GE(captures, ZrvModes::has_zones(mode) ? 3 : 0);
    }
}

// The way to a gun may begin with steps away from it, or beside a ramp.
TEST(BotMatch, NobodyWalksToAndFroBeforeAGun) {
  const struct {
    const char* map;
    Vec3 from;
  } ways[] = {{"mall", {-31, 0, -24}}, {"mall", {-28, 0, -24}}, {"rooftops", {-7.8, 3.3, -26.7}}};
  for (const auto& way : ways) {
    ZrvMatch match(shipped_content(), {.mode = Mode::tdm, .map = way.map});
    match.next_actor_id = 10;
    ZrvActor& bot = *match.spawn("", Team::red, true);
    match.spawn_human("player", Team::blue)->place({35, 0, -18}, {}, true);
    match.phase = Phase::active;
    bot.place(way.from, {}, true);
    bot.armor = 50;
    for (int i = 0; i < 240 && !bot.carries_special(); ++i) match.step();
    EXPECT_TRUE(bot.carries_special()) << way.map << " from " << way.from.x;
  }
}

// Whoever turned off before the last step ran against the edge of the roof.
TEST(BotMatch, StairsAreClimbedToTheirTop) {
  ZrvMatch match(shipped_content(), {.mode = Mode::tdm});
  match.next_actor_id = 10;
  ZrvActor& bot = *match.spawn("", Team::red, true);
  match.spawn_human("player", Team::blue)->place({15, 6.3, 15}, {}, true);
  match.phase = Phase::active;
  bot.place({24.6, 5.5, 15.2}, {}, true);
  for (int i = 0; i < 45 && bot.position().x > 24.0; ++i) match.step();
  EXPECT_LT(bot.position().x, 24.0);
}

// The nearest points of the graph lie on the ground below.
TEST(BotMatch, NobodyStaysOnABridge) {
  ZrvMatch match(shipped_content(), {.mode = Mode::tdm, .map = "projects"});
  ZrvActor& bot = *match.spawn("", Team::red, true);
  match.spawn_human("player", Team::blue)->place({-38, 0, 20}, {}, true);
  match.phase = Phase::active;
  const Vec3 bridge{9.3, 3.3, 11.1};
  bot.place(bridge, {}, true);
  bot.special = ZrvRules::weapon(Slot::special);  // he needs none of those that lie about
  for (int i = 0; i < 90; ++i) match.step();
  EXPECT_GT(glm::distance(bot.position(), bridge), 3.0);
}

// The way to the one that is free leads around a corner, further off than zones are guarded.
TEST(BotMatch, GuardsReachTheirCover) {
  ZrvMatch match(shipped_content(), {.mode = Mode::turf, .map = "projects"});
  ZrvActor& guard = *match.spawn("", Team::red, true);
  match.spawn_human("player", Team::blue)->place({-38, 0, 20}, {}, true);
  match.spawn_human("friend", Team::red)->place({23.3, 0, -18.6}, {}, true);
  match.phase = Phase::active;
  for (ZoneState& zone : match.zones) zone.owner = Team::red;
  guard.place({17.7, 0, -17.2}, {}, true);
  guard.armor = 100;
  for (int i = 0; i < 300 && guard.cover_id < 0; ++i) match.step();
  EXPECT_GE(guard.cover_id, 0);
}

TEST(BotMatch, HomiesLeaveCoverWithTheirLeader) {
  ZrvMatch match(shipped_content(), {.mode = Mode::tdm});
  ZrvActor& leader = *match.spawn_human("player", Team::red);
  match.phase = Phase::active;
  const ZrvCoverMap& cover = *match.arena.map().cover;
  int spot = 0;
  while (cover.near(cover.point(spot).position, 4.0).size() < 3) ++spot;
  leader.place(cover.point(spot).position, {}, true);
  ZrvActor& homie = *match.spawn_homie(leader, 0);
  const auto until = [&](int ticks, auto&& holds) {
    for (int i = 0; i < ticks && !holds(); ++i) match.step();
    return holds();
  };
  ASSERT_TRUE(until(900, [&] {
    const BotMemory* memory = match.bots.memory(homie.actor_id);
    return homie.cover_id >= 0 && memory->cover_target == homie.cover_id;
  }));
  leader.cover_id = -1;
  leader.place({5, 0, 10}, {}, true);  // no cover near
  EXPECT_TRUE(until(30, [&] { return homie.cover_id < 0; }));
}

// Each crouches behind cover of his own, where nobody sees him.
TEST(BotMatch, WhoSharesAZoneFindsTheOther) {
  ZrvMatch match(shipped_content(), {.mode = Mode::turf});
  match.phase = Phase::active;
  std::array<ZrvActor*, 2> guards{};
  for (ZrvActor*& guard : guards) {
    guard = match.spawn("", Team::red, true);
    guard->place(match.arena.map().zones[2].at, {}, true);
  }
  const auto hidden = [](const ZrvActor* guard) { return guard->cover_id >= 0 && guard->crouched; };
  for (int i = 0; i < 900 && !std::ranges::all_of(guards, hidden); ++i) match.step();
  ASSERT_TRUE(std::ranges::all_of(guards, hidden));
  guards[1]->team = Team::blue;
  for (int i = 0; i < 600 && guards[0]->shot_sequence + guards[1]->shot_sequence == 0; ++i) match.step();
  EXPECT_GT(guards[0]->shot_sequence + guards[1]->shot_sequence, 0);
}

double length(const std::vector<Vec3>& way) {
  double sum = way.empty() ? 1e9 : 0.0;
  for (std::size_t i = 1; i < way.size(); ++i) sum += glm::distance(way[i - 1], way[i]);
  return sum;
}

// Behind this one begins the next aisle, from which it is entered, too.
TEST(BotMatch, CoverIsEnteredFromTheNearSide) {
  const ZrvMatch match(shipped_content(), {.map = "docks"});
  const Vec3 from{-7.9, 0, 7.6};
  const ZrvCoverMap& cover = *match.arena.map().cover;
  const ZrvCoverMap::Point& point = cover.point(cover.nearest({-8.9, 0, 5.8}, 0.5));
  EXPECT_LT(length(match.bots.plan_route(from, point.position, -1, point.entry)), 10.0);
}

TEST(BotMatch, NeitherTeamHasMuchLongerWaysToTheZones) {
  for (const std::string_view map : ZrvModes::MAP_IDS) {
    const ZrvMatch match(shipped_content(), {.map = std::string(map)});
    const auto& zones = match.arena.map().zones;
    for (const Vec3& pad : match.spawn_points(Team::red))
      for (std::size_t i = 0; i < zones.size(); ++i) {
        const double red = length(match.bots.plan_route(pad, zones[i].at));
        const double blue = length(match.bots.plan_route({-pad.x, pad.y, -pad.z}, zones[2 - i].at));
        EXPECT_LT(std::max(red, blue), 1.35 * std::min(red, blue))
            << map << " from " << pad.x << ' ' << pad.z << " to " << zones[i].label;
      }
  }
}

}  // namespace
}  // namespace zrv
