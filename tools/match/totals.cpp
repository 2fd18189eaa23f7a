#include "tools/match/totals.h"

#include <algorithm>
#include <cstdio>
#include <numeric>

namespace zrv {

namespace {

constexpr int EARLY_TICKS = 5 * ZrvRules::HZ;

double percent(int part, int whole) {
  return 100.0 * part / std::max(1, whole);
}

}  // namespace

void Totals::count(const ZrvMatch& match, const ConfirmedEvent& event) {
  if (const auto* shot = event.as<ShotEvent>()) {
    add("shots", text(shot->weapon_id));
    if (!shot->hits.empty()) add("hits", text(shot->weapon_id));
  } else if (const auto* kill = event.as<KillEvent>()) {
    add("kills", (kill->killer == 0 ? "own " : "") + std::string(text(kill->cause)));
    const ZrvActor* victim = match.get_actor(kill->victim);
    const bool returned = victim && victim->homie_owner == 0 && victim->life_id > 1;
    early_deaths_ += returned && match.tick - victim->spawn_tick < EARLY_TICKS;
  } else if (const auto* heavy = event.as<HeavyEvent>()) {
    add("heavy weapons", text(heavy->action));
  } else if (const auto* call = event.as<CallInEvent>()) {
    add("call-ins", text(call->call));
  } else if (const auto* pickup = event.as<PickupEvent>()) {
    add("pickups", text(pickup->item));
  } else {
    add("others", event.kind());
  }
}

void Totals::count(const MatchResult& result) {
  ++matches_;
  ++wins_[result.winner];
}

void Totals::print_shares(const std::string& group, const Shares& shares) const {
  int all = 0;
  for (const auto& [name, number] : shares) all += number;
  std::printf("  %.1f %s a match", static_cast<double>(all) / matches_, group.c_str());
  const char* before = ": ";
  for (const auto& [name, number] : shares) {
    std::printf("%s%s %.1f %%", before, name.c_str(), percent(number, all));
    before = ", ";
  }
  std::printf("\n");
}

void Totals::report() const {
  std::printf("matches: %d, won by red: %d, by blue: %d\n", matches_, wins_[Team::red], wins_[Team::blue]);
  const int all = std::accumulate(ticks_doing_.begin(), ticks_doing_.end(), 0);
  for (std::size_t i = 0; i < ticks_doing_.size(); ++i)
    std::printf("  %5.1f %% %s\n", percent(ticks_doing_.at(i), all), text(static_cast<Doing>(i)).data());
  for (const auto& [group, shares] : events_) print_shares(group, shares);
  std::printf("  %.1f %% of %d who came back were dead within 5 s\n", percent(early_deaths_, returns_),
              returns_);
  std::printf("  %d stood about for 10 s\n", stops_);
}

}  // namespace zrv
