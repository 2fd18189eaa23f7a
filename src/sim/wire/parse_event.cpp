/*
 * Turns received JSON into confirmed events. The "kind" text picks an empty variant alternative,
 * whose type then selects the fields() that fills it, and the finished event is checked against
 * its match and the content. A batch is read entry by entry and is marked sound only when it
 * reaches its end.
 */
#include "sim/content.h"
#include "sim/wire/checks.h"
#include "sim/wire/event_fields.h"
#include "sim/wire/record_reader.h"

namespace zrv {

namespace {

// An event of the kind that the text names, with nothing in it yet.
std::optional<EventDetails> details_of(std::string_view kind) {
  // The order must be that of EVENT_KINDS, because the place of the name picks the entry.
  static const std::array<EventDetails, EVENT_KINDS.size()> EMPTY{
      ShotEvent{},   KillEvent{},   CaptureEvent{}, CallInEvent{},     ThrowEvent{}, ExplosionEvent{},
      RocketEvent{}, PickupEvent{}, HeavyEvent{},   BroxPointsEvent{}, HeroEvent{}};
  for (std::size_t i = 0; i < EVENT_KINDS.size(); ++i)
    if (EVENT_KINDS[i] == kind) return EMPTY[i];
  return std::nullopt;
}

bool sound(const ConfirmedEvent& event, const Content& content) {
  // A shot's id follows from its members: match "m", actor 3 and sequence 17 give "m:3:17".
  if (const auto* shot = event.as<ShotEvent>())
    return event.event_id ==
           event.match_id + ':' + std::to_string(shot->actor_id) + ':' + std::to_string(shot->shot_sequence);
  const auto* attack = event.as<HeroEvent>();
  return !attack || content.heroes.known(attack->hero);
}

}  // namespace

std::optional<ConfirmedEvent> parse_event(const Json& value, std::string_view match_id,
                                          const Content& content) {
  auto details = details_of(read_text(field(value, "kind")).value_or(""));
  if (!details) return std::nullopt;
  std::optional<ConfirmedEvent> event(std::in_place);
  event->details = std::move(*details);
  RecordReader reader(value);
  std::visit([&](auto& members) { fields(reader, *event, members); }, event->details);
  // A wrong hand spoils events of every kind, also of those that have no hand.
  Hand hand{};
  reader.optional("hand", hand, PLACES<Hand>);
  if (!reader.ok() || event->match_id != match_id || !sound(*event, content)) return std::nullopt;
  return event;
}

EventBatch parse_events(const Json& list, std::string_view match_id, const Content& content) {
  constexpr std::size_t MAX_EVENTS = 32;
  EventBatch batch;
  // A longer list is refused whole, before an entry is read.
  if (!list.is_array() || list.size() > MAX_EVENTS) return batch;
  for (const Json& entry : list) {
    // A bad kill, call_in or capture is skipped and the rest still counts. Another bad entry ends
    // the batch without the sound mark, though the events read before it stay in the list.
    if (auto event = parse_event(entry, match_id, content))
      batch.events.push_back(std::move(*event));
    else if (const Json& kind = field(entry, "kind");
             kind != "kill" && kind != "call_in" && kind != "capture")
      return batch;
  }
  batch.sound = true;
  return batch;
}

}  // namespace zrv
