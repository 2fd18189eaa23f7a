#include <algorithm>

#include "base/json.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr int FIRST_SERVER_BOT = 9;  // players' seats are 1 to 8

bool core(const ZrvActor& actor) {
  return actor.homie_owner == 0;
}

template <class E, std::size_t N>
E pick(const std::array<E, N>& choices, int index) {
  return choices[static_cast<std::size_t>(index) % N];
}

// Bots take turns with all guns of a slot.
Model pick_gun(Slot slot, int index) {
  std::array<Model, ZrvRules::MODELS.size()> fitting;
  std::size_t count = 0;
  for (std::size_t i = 0; i < fitting.size(); ++i)
    if (ZrvRules::MODELS.at(i).slot == slot) fitting[count++] = static_cast<Model>(i);
  return fitting[static_cast<std::size_t>(index) % count];
}

}  // namespace

ActorList ZrvMatch::actor_list() const {
  ActorList list;
  for (const auto& actor : actors) list.push_back(actor.get());
  return list;
}

ZrvActor* ZrvMatch::get_actor(int id) const {
  for (const auto& actor : actors)
    if (actor->actor_id == id) return actor.get();
  return nullptr;
}

int ZrvMatch::core_count() const {
  return static_cast<int>(std::ranges::count_if(actors, [](const auto& a) { return core(*a); }));
}

GameLoadout ZrvMatch::bot_loadout(int n) {
  return {.sidearm = pick_gun(Slot::sidearm, n),
          .rifle = pick_gun(Slot::rifle, n / 3),
          .close = pick_gun(Slot::close, n / 2),
          .mag_rifle = pick(std::array{Mag::none, Mag::mag_ext_rifle, Mag::mag_taped_rifle}, n),
          .armor = pick(std::array{Armor::none, Armor::armor_light, Armor::armor_heavy}, n + 1)};
}

// Seats that are kept for players who have not come yet are taken too.
bool ZrvMatch::has_seat(std::string_view player_id, Team team) const {
  if (core_count() >= ZrvRules::MAX_CORE_ACTORS || team == Team::none) return false;
  auto members =
      std::ranges::count_if(reserved_humans, [&](const auto& seat) { return seat.second.team == team; });
  for (const auto& actor : actors) {
    if (!core(*actor)) continue;
    if (!player_id.empty() && actor->player_id == player_id) return false;
    members += actor->team == team;
  }
  return members < ZrvRules::MAX_TEAM;
}

// The first place where nobody stands and that is kept for nobody.
std::optional<Vec3> ZrvMatch::free_pad(Team team) const {
  const std::vector<Vec3> pads = spawn_points(team);
  for (int i = 0; i < static_cast<int>(pads.size()); ++i) {
    const Vec3& pad = pads[static_cast<std::size_t>(i)];
    const bool kept = mode != Mode::ffa && std::ranges::any_of(reserved_humans, [&](const auto& seat) {
                        return seat.second.team == team && seat.second.pad_index == i;
                      });
    const bool taken = std::ranges::any_of(
        actors, [&](const auto& actor) { return glm::distance(actor->position(), pad) < PAD_RADIUS; });
    if (!kept && !taken) return pad;
  }
  return std::nullopt;
}

ZrvActor* ZrvMatch::spawn(std::string_view player_id, Team team, bool bot, int reserved_id) {
  const std::optional<Vec3> pad = has_seat(player_id, team) ? free_pad(team) : std::nullopt;
  if (!pad) return nullptr;
  // A seat goes before a summoned companion: the oldest of them makes room.
  if (static_cast<int>(actors.size()) >= ZrvRules::MAX_ACTORS) {
    const int homie = (*std::ranges::find_if(actors, [](const auto& a) { return !core(*a); }))->actor_id;
    bots.forget(homie);
    remove_actor(homie);
  }
  const int id = reserved_id > 0 ? reserved_id : next_actor_id++;
  ZrvActor& actor = *actors.emplace_back(std::make_unique<ZrvActor>(id, team, arena));
  actor.player_id = player_id;
  actor.is_bot = bot;
  if (const auto before = departed_counts_.find(id); before != departed_counts_.end()) {
    actor.life_id = before->second.life_id + 1;
    actor.shot_sequence = before->second.shot_sequence;
  }
  if (bot) {
    actor.apply_loadout(bot_loadout(id));
    actor.apply_cosmetics(Json(content.cosmetics.bot_equipped(id)), content.cosmetics);
  }
  actor.spawn_tick = actor.state_tick = tick;
  actor.yaw = clear_spawn_yaw(team, *pad);
  actor.protection_until = tick + ZrvRules::PROTECTION_TICKS;
  actor.place(*pad);
  return &actor;
}

void ZrvMatch::fill_bots() {
  if (actors.empty() && reserved_humans.empty()) return;
  for (const Team team : {Team::red, Team::blue})
    while (spawn("", team, true)) {
    }
}

ZrvActor* ZrvMatch::spawn_reserved_human(std::string_view player_id) {
  const auto at = reserved_humans.find(player_id);
  if (at == reserved_humans.end() || phase != Phase::warmup) return nullptr;
  auto seat = reserved_humans.extract(at);
  ZrvActor* actor = spawn(player_id, seat.mapped().team, false, seat.mapped().actor_id);
  if (!actor) reserved_humans.insert(std::move(seat));
  return actor;
}

void ZrvMatch::expire_reserved_human(std::string_view player_id, bool fill) {
  const auto at = reserved_humans.find(player_id);
  if (at == reserved_humans.end()) return;
  const ReservedSeat seat = at->second;
  reserved_humans.erase(at);
  departed_roster.push_back(
      {.actor_id = seat.actor_id, .team = seat.team, .player_id = std::string(player_id), .abandoned = true});
  if (!fill) return;
  if (ZrvActor* bot = spawn("", seat.team, true)) bot->replacement_for = seat.actor_id;
}

ZrvActor* ZrvMatch::expire_human(int actor_id, bool fill) {
  const ZrvActor* leaving = get_actor(actor_id);
  if (!leaving || leaving->is_bot) return nullptr;
  const Team team = leaving->team;
  departed_roster.push_back({.actor_id = actor_id,
                             .team = team,
                             .player_id = leaving->player_id,
                             .participation_seconds = participation_seconds(*leaving),
                             .abandoned = true});
  remove_actor(actor_id);
  if (!fill || phase == Phase::finishing) return nullptr;
  next_actor_id = std::max(next_actor_id, FIRST_SERVER_BOT);
  ZrvActor* bot = spawn("", team, true);
  if (!bot) return nullptr;
  bot->replacement_for = actor_id;
  respawn(*bot);
  return bot;
}

ZrvActor* ZrvMatch::spawn_view(const ActorState& state) {
  const bool homie = state.homie_owner > 0;
  if (static_cast<int>(actors.size()) >= ZrvRules::MAX_ACTORS || get_actor(state.actor_id)) return nullptr;
  if (!homie && core_count() >= ZrvRules::MAX_CORE_ACTORS) return nullptr;
  ZrvActor& actor = *actors.emplace_back(std::make_unique<ZrvActor>(state.actor_id, state.team, arena));
  actor.player_id = state.player_id;
  actor.is_bot = state.is_bot;
  actor.homie_owner = state.homie_owner;
  actor.place(state.position, state.velocity, state.grounded);
  return &actor;
}

void ZrvMatch::remove_actor(int actor_id) {
  const auto at = std::ranges::find_if(actors, [&](const auto& a) { return a->actor_id == actor_id; });
  if (at == actors.end()) return;
  erase_commands(actor_id);
  departed_counts_[actor_id] = {(*at)->life_id, (*at)->shot_sequence};
  departed_.push_back(std::move(*at));
  actors.erase(at);
  departed_.back()->leave_arena();
}

}  // namespace zrv
