/*
 * Writes a confirmed event as one flat object, its members listed by the fields() of its kind.
 */
#include "sim/wire/events.h"

#include "sim/wire/event_fields.h"
#include "sim/wire/record_writer.h"

namespace zrv {

void write_event(const ConfirmedEvent& event, JsonText& out) {
  RecordWriter writer(out);
  out.begin_object();
  std::visit([&](const auto& details) { fields(writer, event, details); }, event.details);
  out.end_object();
}

}  // namespace zrv
