#include "base/log.h"
#include "net/messages.h"
#include "sim/wire/events.h"
#include "sim/wire/snapshot.h"

namespace zrv::messages {

namespace {

std::string snapshot_text(const Snapshot& snapshot) {
  JsonText text;
  text.begin_object();
  text.field("kind", "snapshot");
  write_snapshot(snapshot, text);
  text.end_object();
  return text.take();
}

}  // namespace

Packet take_events(std::deque<ConfirmedEvent>& events) {
  std::string text = R"({"kind":"events","events":[)";
  constexpr std::string_view END = "]}";
  for (std::size_t count = 0; count < MAX_EVENTS && !events.empty(); events.pop_front()) {
    JsonText next;
    write_event(events.front(), next);
    if (text.size() + 1 + next.text().size() + END.size() <= ZrvNetwork::CONTROL_BYTES) {
      if (count++ > 0) text += ',';
      text += next.text();
    } else if (count > 0) {
      break;
    } else {
      log_error("Confirmed event too large to send");  // it would block all events after it
    }
  }
  text += END;
  return {.text = std::move(text), .channel = 1};
}

Packet snapshot(const Snapshot& snapshot, bool terminal) {
  std::string text = snapshot_text(snapshot);
  if (text.size() > ZrvNetwork::SNAPSHOT_BYTES) {
    Snapshot shorter = snapshot;
    while (text.size() > ZrvNetwork::SNAPSHOT_BYTES && shorten(shorter)) text = snapshot_text(shorter);
  }
  return {.text = std::move(text), .snapshot = true, .reliable = terminal, .channel = terminal ? 1 : 0};
}

}  // namespace zrv::messages
