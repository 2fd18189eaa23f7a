// The members of each kind of confirmed event. The common ones stand at another place in each kind, so every
// kind lists them itself.
#pragma once

#include "sim/rules/brox_rewards.h"
#include "sim/wire/events.h"
#include "sim/wire/fields.h"

namespace zrv {

// A reader takes each cause declared from first to last, both ends included, so the order in which
// Cause lists its values decides what passes.
constexpr Range causes(Cause first, Cause last) {
  return {static_cast<int>(first), static_cast<int>(last)};
}

// `e` has the common members, `d` those of its kind.
template <class Wire>
void ids(Wire& wire, Of<Wire, ConfirmedEvent>& e) {
  // The range bounds the text's length, so an empty id passes here; parse_event.cpp compares a
  // shot's id in full.
  wire("event_id", e.event_id, {0, 128});
  wire("match_id", e.match_id);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, ShotEvent>& d) {
  ids(wire, e);
  wire("actor_id", d.actor_id, ID);
  wire("shot_sequence", d.shot_sequence, ID);
  wire("tick", e.tick);
  wire.constant("kind", "shot");
  // This has to be read before the hand, since the next line decides by the value just stored.
  wire("weapon_id", d.weapon_id, causes(Cause::sidearm, Cause::mounted));
  // For a mounted gun the hand isn't listed at all, and a reader leaves it at Hand::right.
  if (d.weapon_id != Cause::mounted) wire.optional("hand", d.hand, PLACES<Hand>);
  wire("origin", d.origin);
  wire("impact", d.impact);
  // Up to nine entries, the first range being for the length and the second for each actor id,
  // which must be at least 1.
  wire("hits", d.hits, {0, 9}, ID);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, KillEvent>& d) {
  ids(wire, e);
  wire.constant("kind", "kill");
  wire("tick", e.tick);
  // The default range lets 0 through here, while the victim has to be a real id from 1 up.
  wire("killer", d.killer);
  wire("victim", d.victim, ID);
  wire("cause", d.cause);
  wire("streak", d.streak);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, CaptureEvent>& d) {
  ids(wire, e);
  wire.constant("kind", "capture");
  wire("zone", d.zone, {0, 2});
  // Team::none is refused as the new owner, but passes as the previous one, which has no such
  // range.
  wire("team", d.team, RED_OR_BLUE);
  wire("previous", d.previous);
  wire("tick", e.tick);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, CallInEvent>& d) {
  ids(wire, e);
  wire.constant("kind", "call_in");
  // The value 0 of CallIn is refused.
  wire("call", d.call, {1, 4});
  wire("team", d.team, RED_OR_BLUE);
  wire("actor_id", d.actor_id, ID);
  wire("tick", e.tick);
  wire("starts", d.starts);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, ThrowEvent>& d) {
  ids(wire, e);
  wire.constant("kind", "throw");
  // Travels as a number; when it is missing, a reader keeps the grenade that a fresh ThrowEvent
  // holds.
  wire.optional("item", d.item, PLACES<Throwable>);
  wire("actor_id", d.actor_id, ID);
  wire("tick", e.tick);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, ExplosionEvent>& d) {
  ids(wire, e);
  wire.constant("kind", "explosion");
  wire("cause", d.cause, causes(Cause::rpg, Cause::barrel));
  wire("position", d.position);
  wire("tick", e.tick);
  wire("owner", d.owner);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, RocketEvent>& d) {
  ids(wire, e);
  wire.constant("kind", "rocket");
  wire("actor_id", d.actor_id, ID);
  wire.optional("hand", d.hand, PLACES<Hand>);
  wire("origin", d.origin);
  wire("impact", d.impact);
  wire("tick", e.tick);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, PickupEvent>& d) {
  ids(wire, e);
  wire.constant("kind", "pickup");
  wire("item", d.item);
  wire("actor_id", d.actor_id, ID);
  // The limit depends on the item, which must be read first: spot 3 passes for "shoes" or "dual",
  // but "rpg" ends at 1.
  wire("spot", d.spot, {0, d.item == PickupEvent::Item::rpg ? 1 : 3});
  wire("tick", e.tick);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, HeavyEvent>& d) {
  ids(wire, e);
  wire.constant("kind", "heavy");
  wire("action", d.action);
  wire("actor_id", d.actor_id, ID);
  // -1, the value of a fresh HeavyEvent, is valid too.
  wire("spot", d.spot, {-1, 64});
  wire("tick", e.tick);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, BroxPointsEvent>& d) {
  ids(wire, e);
  wire.constant("kind", "brox_points");
  wire("actor_id", d.actor_id, ID);
  // Both ends are the same, so a reader accepts exactly this number of points and nothing else.
  wire("points", d.points, {BroxRewards::FIREFIGHTER, BroxRewards::FIREFIGHTER});
  // Nothing is stored for it: a reader only compares the text, and refuses the event when it
  // differs.
  wire.constant("reason", "firefighter");
  wire("tick", e.tick);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ConfirmedEvent>& e, Of<Wire, HeroEvent>& d) {
  ids(wire, e);
  wire("tick", e.tick);
  wire.constant("kind", "hero");
  wire("actor_id", d.actor_id, ID);
  // Any text passes here; parse_event then looks the name up in the hero catalogue.
  wire("hero", d.hero);
  wire("summon", d.summon, ID);
  wire("style", d.style);
  wire("origin", d.origin);
  wire("impact", d.impact);
}

}  // namespace zrv
