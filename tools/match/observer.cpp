#include "tools/match/observer.h"

#include <algorithm>
#include <cstdio>

namespace zrv {

namespace {

constexpr int LONG_STOP = 10 * ZrvRules::HZ;
constexpr int VIEWS_SHOWN = 900;  // ticks
constexpr int VIEW_EVERY = 15;
constexpr double PLACE = 1.0;  // who stays within it has stopped
constexpr double STEP = 0.02;  // metres a tick that count as moving
constexpr std::uint32_t RED = 0xff6a5a, BLUE = 0x5ab0ff, GOLD = 0xffd040, WHITE = 0xffffff;

std::string place(const std::optional<Vec3>& at) {
  char text[64] = "-";
  if (at) std::snprintf(text, sizeof text, "%.1f %.1f %.1f", at->x, at->y, at->z);
  return text;
}

std::uint32_t colour(Team team) {
  return team == Team::red ? RED : BLUE;
}

}  // namespace

Observer::Observer(ZrvMatch& match, Totals& totals)
    : match_(match), totals_(totals), events_(match.confirmed_event.connect([this](const ConfirmedEvent& e) {
        totals_.count(match_, e);
        if (const auto* kill = e.as<KillEvent>()) note_death(*kill);
      })) {}

void Observer::note_death(const KillEvent& kill) {
  const ZrvActor* victim = match_.get_actor(kill.victim);
  if (victim) deaths_.push_back({match_.tick, victim->position(), victim->team});
}

Doing Observer::doing(const ZrvActor& actor, const Fighter& fighter) const {
  if (actor.mounted >= 0) return Doing::at_gun;
  const BotMemory* memory = match_.bots.memory(actor.actor_id);
  const bool moved =
      fighter.moments.empty() || flat_distance(fighter.moments.back().at, actor.position()) > STEP;
  if (actor.cover_id >= 0) return Doing::in_cover;
  if (moved) return Doing::moving;
  if (memory && memory->visible) return Doing::fighting;
  return memory && !memory->path.empty() ? Doing::hindered : Doing::waiting;
}

// Guards, gunners and those in a firefight have a reason to stay.
void Observer::end_stop(Fighter& fighter) {
  const Stop& stop = fighter.stop;
  if (stop.ticks < LONG_STOP ||
      stop.doing[Doing::in_cover] + stop.doing[Doing::at_gun] + stop.doing[Doing::fighting] >= stop.ticks / 2)
    return;
  stops_.push_back(stop);
  totals_.count_stop();
}

void Observer::look() {
  for (const auto& actor : match_.actors) {
    if (!actor->alive()) continue;
    Fighter& fighter = fighters_[actor->actor_id];
    fighter.team = actor->team;
    const bool born = fighter.moments.empty() || fighter.moments.back().life != actor->life_id;
    const Doing now = doing(*actor, fighter);
    totals_.count(now);
    if (born && actor->life_id > 1 && actor->homie_owner == 0) totals_.count_return();
    const bool same = !born && glm::distance(fighter.stop.at, actor->position()) < PLACE;
    if (!same) {
      end_stop(fighter);
      fighter.stop = {actor->actor_id, match_.tick, 0, actor->position(), {}};
    }
    ++fighter.stop.ticks;
    ++fighter.stop.doing[now];
    fighter.moments.push_back({match_.tick, actor->life_id, actor->position(), actor->yaw, now});
  }
}

void Observer::draw(map_tool::Plan& plan, int from_tick, int to_tick) const {
  const auto within = [&](int tick) { return tick >= from_tick && tick <= to_tick; };
  for (const auto& [id, fighter] : fighters_) {
    for (std::size_t i = 1; i < fighter.moments.size(); ++i) {
      const Moment &a = fighter.moments[i - 1], &b = fighter.moments[i];
      if (within(a.tick) && a.life == b.life) plan.line(a.at, b.at, 0.09, colour(fighter.team), 0.5);
      if (within(b.tick) && b.doing >= Doing::fighting)
        plan.dot(b.at, 0.15, b.doing == Doing::hindered ? WHITE : GOLD, 0.05);
      // In a short piece of the match there's room for where he looked.
      if (within(b.tick) && to_tick - from_tick <= VIEWS_SHOWN && b.tick % VIEW_EVERY == 0)
        plan.line(b.at, b.at + forward(b.yaw) * 1.2, 0.06, WHITE, 0.7);
    }
  }
  for (const Death& death : deaths_) {
    if (!within(death.tick)) continue;
    const Vec3 a{0.45, 0.0, 0.45}, b{0.45, 0.0, -0.45};
    plan.line(death.at - a, death.at + a, 0.18, colour(death.team));
    plan.line(death.at - b, death.at + b, 0.18, colour(death.team));
  }
  for (const Stop& stop : stops_)
    if (within(stop.tick)) plan.ring(stop.at, 0.8, WHITE);
}

void Observer::report_fighters() const {
  for (const auto& actor : match_.actors)
    std::printf("  %2d %s %d kills %d deaths %d captures\n", actor->actor_id, text(actor->team).data(),
                actor->kills, actor->deaths, actor->captures);
}

void Observer::report_stops() const {
  for (const Stop& stop : stops_) {
    std::printf("  bot %d stood for %.1f s at %s from tick %d:", stop.actor_id, stop.ticks / 30.0,
                place(stop.at).c_str(), stop.tick);
    for (std::size_t i = 0; i < stop.doing.size(); ++i)
      if (stop.doing.at(i) > 0) std::printf(" %s %d", text(static_cast<Doing>(i)).data(), stop.doing.at(i));
    std::printf("\n");
  }
}

void Observer::follow(int actor_id) const {
  constexpr int EVERY = 10;
  const ZrvActor* actor = match_.get_actor(actor_id);
  const BotMemory* memory = match_.bots.memory(actor_id);
  if (!actor || !memory || match_.tick % EVERY != 0) return;
  constexpr std::array STATES{"objective", "engage", "retreat", "follow"};
  std::printf(
      "%d %s at %s yaw %.2f health %d, %s, target %d%s at %s, goal %s, way %zu %s, cover %d of %d%s%s\n",
      match_.tick, actor->alive() ? "" : "dead", place(actor->position()).c_str(), actor->yaw, actor->health,
      STATES[static_cast<std::size_t>(memory->state)], memory->target, memory->visible ? " seen" : "",
      place(memory->position).c_str(), place(memory->move_goal).c_str(), memory->path.size(),
      place(memory->path.empty() ? std::nullopt : std::optional(memory->path.front())).c_str(),
      actor->cover_id, memory->cover_target, memory->peek ? " peeks" : "",
      actor->mounted >= 0 ? " mounted" : "");
}

}  // namespace zrv
