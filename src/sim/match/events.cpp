/*
 * Gives confirmed events an id that starts with the match's and passes them to the listeners.
 * `emit` picks the matching overload of `IdSuffix`, which joins the event's own numbers with
 * counters read from the match at that moment. Callers must therefore raise such a counter before
 * they emit, as `call_in` and `explode` do.
 */
#include "sim/match/match.h"

namespace zrv {

namespace {

// The end of an event's id, which makes it unique within its match.
struct IdSuffix {
  const ZrvMatch& match;

  static std::string join(std::initializer_list<std::string_view> parts) {
    std::string id;
    // Puts a colon before each part, the first one too: "k", 7 and 2 become ":k:7:2", ready to
    // follow the match id.
    for (const std::string_view part : parts) (id += ':') += part;
    return id;
  }
  static std::string number(int value) { return std::to_string(value); }

  std::string operator()(const ShotEvent& e) const {
    // Shots alone have no word in front. Their suffix starts with a number, so it cannot match one
    // of the others.
    return join({number(e.actor_id), number(e.shot_sequence)});
  }
  std::string operator()(const KillEvent& e) const {
    const ZrvActor* victim = match.get_actor(e.victim);
    // The life tells several deaths of one fighter apart.
    return join({"k", number(e.victim), number(victim ? victim->life_id : 0)});
  }
  std::string operator()(const CaptureEvent& e) const {
    // The tick tells apart later captures of the same zone.
    return join({"z", number(e.zone), number(match.tick)});
  }
  std::string operator()(const CallInEvent&) const { return join({"c", number(match.call_sequence)}); }
  std::string operator()(const ThrowEvent& e) const { return join({"g", number(e.grenade_id)}); }
  std::string operator()(const ExplosionEvent& e) const {
    return join({"x", text(e.cause), number(match.explosion_sequence)});
  }
  std::string operator()(const RocketEvent& e) const {
    const ZrvActor* shooter = match.get_actor(e.actor_id);
    return join({"r", number(e.actor_id), number(shooter ? shooter->shot_sequence : 0)});
  }
  std::string operator()(const PickupEvent& e) const {
    if (e.item != PickupEvent::Item::rpg) return join({"powerup", number(e.spot)});
    return join({"p", e.from_arsenal ? "x" : number(e.spot), number(match.tick)});
  }
  std::string operator()(const HeavyEvent&) const { return join({"h", number(match.combat.event_sequence)}); }
  std::string operator()(const BroxPointsEvent& e) const {
    return join({"firefighter", number(e.firefighter)});
  }
  std::string operator()(const HeroEvent& e) const {
    return join({"hero", number(e.summon), number(match.tick)});
  }
};

}  // namespace

void ZrvMatch::emit(EventDetails details) {
  // With nobody listening, no strings are built.
  if (!confirmed_event.heard()) return;
  // Must be made before `details` is moved from below.
  std::string id = match_id + std::visit(IdSuffix{*this}, details);
  confirmed_event.emit(
      {.event_id = std::move(id), .match_id = match_id, .tick = tick, .details = std::move(details)});
}

}  // namespace zrv
