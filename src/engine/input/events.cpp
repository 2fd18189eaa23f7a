#include "engine/input/events.h"

#include <utility>

namespace zrv {

void merge_motions(std::vector<InputEvent>& events) {
  std::vector<InputEvent> merged;
  for (InputEvent& event : events) {
    const bool goes_on = !merged.empty() && event.kind == InputEvent::Kind::mouse_motion &&
                         merged.back().kind == event.kind && merged.back().device == event.device;
    if (!goes_on) {
      merged.push_back(std::move(event));
      continue;
    }
    merged.back().relative += event.relative;
    merged.back().position = event.position;
  }
  events = std::move(merged);
}

}  // namespace zrv
