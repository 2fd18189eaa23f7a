#include <algorithm>

#include "sim/heroes/heroes.h"
#include "sim/match/match.h"

namespace zrv {

ZrvHeroSim::ZrvHeroSim(ZrvMatch& match) : world(match), random_(std::hash<std::string>{}(match.match_id)) {}

bool ZrvHeroSim::bind_selection(int owner, std::string_view id,
                                const std::vector<std::string>& owned_heroes) {
  ZrvActor* actor = world.get_actor(owner);
  const ZrvHeroCatalog& catalog = world.content.heroes;
  selections.erase(owner);
  if (actor) actor->hero_id.clear();
  std::vector<std::string>& fallbacks = authorized_fallbacks[owner];
  fallbacks.clear();
  for (const std::string& hero : owned_heroes)
    if (ZrvHeroCatalog::original(hero) && catalog.available(hero)) fallbacks.push_back(hero);
  if (!actor || actor->homie_owner > 0) return false;
  if (id.empty()) return true;
  if (!catalog.available(id)) return false;
  if (ZrvHeroCatalog::original(id) && std::ranges::find(fallbacks, id) == fallbacks.end()) return false;
  actor->hero_id = selections[owner] = id;
  return true;
}

bool ZrvHeroSim::can_summon(const ZrvActor* owner) const {
  if (!owner || owner->homie_owner > 0) return false;
  const auto fallbacks = authorized_fallbacks.find(owner->actor_id);
  const bool ready = !owner->hero_id.empty()
                         ? world.content.heroes.available(owner->hero_id)
                         : fallbacks != authorized_fallbacks.end() && !fallbacks->second.empty();
  const auto room = [&](const auto& heroes) {
    return heroes.size() < MAX_SUMMONS &&
           std::ranges::none_of(heroes, [&](const auto& hero) { return hero.owner == owner->actor_id; });
  };
  return ready && (replica_ ? room(view_states_) : room(summons));
}

void ZrvHeroSim::summon(ZrvActor& owner, int starts) {
  if (owner.hero_id.empty()) {
    const std::vector<std::string>& fallbacks = authorized_fallbacks[owner.actor_id];
    if (fallbacks.empty()) return;
    const auto pick = random_.whole(0, static_cast<std::int64_t>(fallbacks.size()) - 1);
    owner.hero_id = selections[owner.actor_id] = fallbacks[static_cast<std::size_t>(pick)];
  }
  summons.push_back({.id = next_id_++,
                     .owner = owner.actor_id,
                     .team = owner.team,
                     .hero = owner.hero_id,
                     .body = {.feet = owner.position()},
                     .start = starts,
                     .end = starts + DURATION,
                     .next_attack = starts,
                     .yaw = owner.yaw,
                     .aim = owner.position()});
}

void ZrvHeroSim::clear() {
  summons.clear();
  bolts.clear();
  selections.clear();
  authorized_fallbacks.clear();
  view_states_.clear();
  replica_ = false;
}

std::vector<HeroSummonState> ZrvHeroSim::snapshot() const {
  std::vector<HeroSummonState> states;
  for (const Summon& s : summons)
    states.push_back({.id = s.id,
                      .owner = s.owner,
                      .team = s.team,
                      .hero = s.hero,
                      .p = snap_milli(s.body.feet),
                      .v = snap_milli(s.body.velocity),
                      .yaw = sent_yaw(s.yaw),
                      .start = s.start,
                      .end = s.end,
                      .attack = s.attack,
                      .aim = snap_milli(s.aim)});
  return states;
}

HeroFallbacks ZrvHeroSim::authorization_snapshot() const {
  HeroFallbacks result;
  for (const auto& [id, heroes] : authorized_fallbacks) {
    const ZrvActor* actor = world.get_actor(id);
    if (actor && actor->homie_owner == 0) result.emplace_back(id, heroes);
  }
  return result;
}

void ZrvHeroSim::apply_view(const std::vector<HeroSummonState>& value) {
  replica_ = true;
  view_states_ = value;
}

void ZrvHeroSim::apply_authorizations(const HeroFallbacks& value) {
  authorized_fallbacks = {value.begin(), value.end()};
}

std::vector<HeroSummonState> ZrvHeroSim::states() const {
  return replica_ ? view_states_ : snapshot();
}

}  // namespace zrv
