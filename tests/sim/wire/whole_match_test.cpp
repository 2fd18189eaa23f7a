// Whole matches of bots, seen through the eyes of a client: it takes every record, and its replica shows the
// match.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "base/json.h"
#include "sim/match/replica.h"
#include "sim/wire/checks.h"
#include "sim/wire/contracts.h"
#include "tests/sim/shipped_content.h"
#include "tests/sim/wire/busy_snapshot.h"

namespace zrv {
namespace {

constexpr std::size_t EVENT_BYTES = 4000;  // alone in a message
constexpr std::size_t SNAPSHOT_BYTES = 16384;

class Client {
 public:
  explicit Client(ZrvMatch& server)
      : server_(server), view_(shipped_content(), {.mode = server.mode}), replica_(view_) {}

  void take(const ConfirmedEvent& event) {
    JsonText out;
    write_event(event, out);
    EXPECT_LE(out.text().size(), EVENT_BYTES);
    EXPECT_TRUE(events_.insert(event.event_id).second) << event.event_id;
    EXPECT_TRUE(parse_event(*parse_json(out.text()), server_.match_id, shipped_content())) << out.text();
  }

  void take(const Snapshot& sent) {
    const std::string text = packet_text(sent);
    EXPECT_LE(text.size(), SNAPSHOT_BYTES);
    const auto snapshot = parse_snapshot(*parse_json(text), server_.match_id, shipped_content());
    ASSERT_TRUE(snapshot) << text;
    replica_.apply(*snapshot, 0);
    for (const ActorState& state : snapshot->actors) {
      ZrvActor& actor = *view_.get_actor(state.actor_id);
      actor.place(state.position, state.velocity, state.grounded);  // as interpolation does in the end
      actor.last_sequence = state.sequence;
      EXPECT_EQ(actor.weapon_slot, state.weapon_slot);  // its snapshot would tell the weapon's own
      // What no text has would be missing from both of those that are compared below.
      for (int Tally::* count : CARRIED) EXPECT_EQ(actor.*count, server_.get_actor(state.actor_id)->*count);
    }
    EXPECT_EQ(view_.hero_sim.states().size(), sent.heroes.size());
    EXPECT_EQ(view_.grenade_view.size(), sent.grenades.size());
    EXPECT_EQ(view_.fire_view.size(), sent.fires.size());
    const auto [here, there] = difference(comparable(view_.snapshot()), comparable(sent));
    EXPECT_EQ(here, there);
  }

  // These come now and then, on ticks that differ from fighter to fighter.
  void expect_names_and_looks() {
    for (const auto& actor : server_.actors) {
      if (actor->homie_owner > 0) continue;
      EXPECT_EQ(view_.get_actor(actor->actor_id)->shown_name(), actor->display_name);
      EXPECT_EQ(view_.get_actor(actor->actor_id)->look_cosmetics, actor->look_cosmetics);
    }
  }

 private:
  // Without what a replica keeps elsewhere than the match itself.
  static std::string comparable(Snapshot snapshot) {
    snapshot.heroes.clear();
    snapshot.grenades.clear();
    snapshot.fires.clear();
    for (ActorState& actor : snapshot.actors) {
      actor.name = actor.avatar = actor.cos = "";
      actor.armor_max = 0;
    }
    return packet_text(snapshot);
  }

  // From a little before the first character that differs.
  static std::pair<std::string, std::string> difference(const std::string& a, const std::string& b) {
    const auto at = static_cast<std::size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
    const std::size_t start = at < 100 ? 0 : at - 100;
    return a == b ? std::pair<std::string, std::string>()
                  : std::pair(a.substr(start, 200), b.substr(start, 200));
  }

  std::set<std::string> events_;
  const ZrvMatch& server_;
  ZrvMatch view_;
  Replica replica_;
};

// What bots seldom have comes to one after the other.
void stir(ZrvMatch& match) {
  constexpr int EVERY = 40;
  if (match.tick % EVERY != 0) return;
  const int turn = match.tick / EVERY;
  ZrvActor& actor = *match.actors[static_cast<std::size_t>(turn) % match.actors.size()];
  if (!actor.alive() || actor.homie_owner > 0) return;
  switch (turn % 5) {
    case 0:
      actor.begin_dual(match.tick);
      break;
    case 1:
      if (!actor.special && actor.weapon.id != Slot::special) {
        actor.special = ZrvRules::weapon(Slot::special, Model::rpg);
        actor.select_weapon(3, match.tick);
      }
      break;
    case 2:
      match.combat.give_belt(actor, ZrvRules::weapon(Slot::special, Model::belt_mg));
      break;
    case 3:
      actor.streak = 9;  // bots call in what they can
      break;
    case 4:
      actor.hero_id = match.hero_sim.selections[actor.actor_id] = "mural";
      match.hero_sim.authorized_fallbacks[actor.actor_id] = {"mural", "ashline"};
      if (match.hero_sim.summons.empty()) match.hero_sim.summon(actor, match.tick + ZrvRules::PHONE_TICKS);
      break;
  }
}

// And what they never have belongs to the player, who stands idle.
void mark(ZrvMatch& match, ZrvActor& player) {
  player.view_mode = ViewMode::third_person;
  player.throwable = Throwable::last;
  for (int Tally::* count : CARRIED) player.*count = 1;
  player.medkits = player.firefighter_defeats = 2;
  match.rpg_available_at[1] = match.tick + 1;
}

class WholeMatch : public testing::TestWithParam<Mode> {};

TEST_P(WholeMatch, IsSoundAndTheSameOnAClient) {
  ZrvMatch match(shipped_content(), {.mode = GetParam(), .server = true});
  ZrvActor& player = *match.spawn_human("6f1c2a34-9b1d-4c55-8e21-0d3a7b9c1e02", Team::red);
  player.set_avatar(*avatar_from_wire("8|c68642|1a1a1a|6|2|2b4c7e|1a1a1a|3"));
  match.presentation_tags[player.player_id] = "city_legend";
  match.fill_bots();
  match.phase = Phase::active;
  for (const auto& actor : match.actors) actor->display_name = "Fighter " + std::to_string(actor->actor_id);
  Client client(match);
  const Connection events =
      match.confirmed_event.connect([&](const ConfirmedEvent& event) { client.take(event); });
  int last = -1;
  while (!match.result && !HasFailure()) {
    match.step();
    if (!match.result) stir(match);
    if (match.tick % 3 == 1 && !match.result) continue;
    mark(match, player);
    client.take(match.snapshot(last));
    last = match.tick;
  }
  client.expect_names_and_looks();
  // As the server reports it; what the contract refuses is never delivered.
  Json report = result_record(match.result.value());
  report["match_id"] = match.match_id;
  report["content_hash"] = std::string(64, 'a');
  EXPECT_TRUE(ZrvContracts(shipped_resources()).from_value("ResultSubmission", report, true)) << report;
}

INSTANTIATE_TEST_SUITE_P(Modes, WholeMatch, testing::ValuesIn(ZrvModes::IDS),
                         [](const auto& mode) { return std::string(text(mode.param)); });

}  // namespace
}  // namespace zrv
