// What happened in a match, as its authority confirms it: told by the match, sent to every player.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/json_text.h"
#include "base/math.h"
#include "sim/rules/call_ins.h"
#include "sim/rules/cause.h"
#include "sim/rules/constants.h"
#include "sim/rules/hands.h"
#include "sim/rules/throwables.h"

namespace zrv {

struct ShotEvent {
  int actor_id = 0;
  int shot_sequence = 0;
  Cause weapon_id = Cause::rifle;  // a hand weapon's slot, or mounted
  Hand hand = Hand::right;         // not sent for a mounted gun
  // Whole millimetres, since the last bits of a sine differ from one maths library to the next.
  Vec3 origin{0.0};
  Vec3 impact{0.0};
  std::vector<int> hits;  // an entry for every pellet that struck
};

struct KillEvent {
  int killer = 0;  // 0: nobody, or himself
  int victim = 0;
  Cause cause = Cause::rifle;
  int streak = 0;
};

struct CaptureEvent {
  int zone = 0;
  Team team = Team::red;
  Team previous = Team::none;
};

struct CallInEvent {
  CallIn call = CallIn::snitch;
  Team team = Team::red;
  int actor_id = 0;
  int starts = 0;
};

struct ThrowEvent {
  Throwable item = Throwable::grenade;
  int actor_id = 0;
  int grenade_id = 0;  // only in the event's id
};

struct ExplosionEvent {
  Cause cause = Cause::grenade;
  Vec3 position{0.0};
  int owner = 0;
};

struct RocketEvent {
  int actor_id = 0;
  Hand hand = Hand::right;
  Vec3 origin{0.0};
  Vec3 impact{0.0};
};

struct PickupEvent {
  enum class Item : std::uint8_t { rpg, shoes, dual };
  Item item = Item::rpg;
  int actor_id = 0;
  int spot = 0;
  bool from_arsenal = false;  // only in the event's id
};
constexpr std::array<std::string_view, 3> names_of(PickupEvent::Item) {
  return {"rpg", "shoes", "dual"};
}

struct HeavyEvent {
  enum class Action : std::uint8_t { mount, dismount, belt, drop, armor, overheat };
  Action action = Action::mount;
  int actor_id = 0;
  int spot = -1;
};
constexpr std::array<std::string_view, 6> names_of(HeavyEvent::Action) {
  return {"mount", "dismount", "belt", "drop", "armor", "overheat"};
}

struct BroxPointsEvent {
  int actor_id = 0;
  int points = 0;
  int firefighter = 0;  // only in the event's id
};

enum class AttackStyle : std::uint8_t { bolt, blast, chain, beam, dash, melee };
constexpr std::array<std::string_view, 6> names_of(AttackStyle) {
  return {"bolt", "blast", "chain", "beam", "dash", "melee"};
}

struct HeroEvent {
  int actor_id = 0;
  std::string hero;
  int summon = 0;
  AttackStyle style = AttackStyle::bolt;
  Vec3 origin{0.0};
  Vec3 impact{0.0};
};

using EventDetails = std::variant<ShotEvent, KillEvent, CaptureEvent, CallInEvent, ThrowEvent, ExplosionEvent,
                                  RocketEvent, PickupEvent, HeavyEvent, BroxPointsEvent, HeroEvent>;

inline constexpr std::array<std::string_view, std::variant_size_v<EventDetails>> EVENT_KINDS{
    "shot",   "kill",   "capture", "call_in",     "throw", "explosion",
    "rocket", "pickup", "heavy",   "brox_points", "hero"};

struct ConfirmedEvent {
  std::string event_id;  // unique within the match: drop one that was seen before
  std::string match_id;
  int tick = 0;
  EventDetails details;

  std::string_view kind() const { return EVENT_KINDS[details.index()]; }
  template <class T>
  const T* as() const {
    return std::get_if<T>(&details);
  }
};

// One object, its keys in the order that travels.
void write_event(const ConfirmedEvent& event, JsonText& out);

}  // namespace zrv
