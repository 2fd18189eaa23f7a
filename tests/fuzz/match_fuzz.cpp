// Snapshots and events made up by a fuzzer, as a client takes them from its server.
#include <cstdint>
#include <cstdlib>

#include "base/json.h"
#include "sim/match/replica.h"
#include "sim/wire/checks.h"
#include "tests/sim/shipped_content.h"

namespace {

using namespace zrv;

void require(bool holds) {
  if (!holds) std::abort();
}

void show(const Snapshot& snapshot) {
  static ZrvMatch view(shipped_content(), {});
  Replica(view).apply(snapshot, 1);
  JsonText text;
  write_snapshot(view.snapshot(), text);
}

void check(const Json& event) {
  const auto read = parse_event(event, read_text(field(event, "match_id")).value_or(""), shipped_content());
  if (!read) return;
  JsonText sent;
  write_event(*read, sent);
  const auto again = parse_event(*parse_json(sent.text()), read->match_id, shipped_content());
  require(again.has_value());
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const auto message = zrv::parse_json({reinterpret_cast<const char*>(data), size});
  if (!message) return 0;
  const std::string match_id = zrv::read_text(zrv::field(*message, "match_id")).value_or("");
  if (const auto snapshot = zrv::parse_snapshot(*message, match_id, zrv::shipped_content())) show(*snapshot);
  const zrv::Json& events = zrv::field(*message, "events");
  if (events.is_array())
    for (const zrv::Json& event : events) check(event);
  return 0;
}
