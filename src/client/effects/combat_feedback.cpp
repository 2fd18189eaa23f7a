#include "client/effects/combat_feedback.h"

#include <utility>

namespace zrv {

void ZrvCombatFeedback::reset(std::string match_id) {
  match_id_ = std::move(match_id);
  seen_.clear();
}

bool ZrvCombatFeedback::present(const ConfirmedEvent& event) {
  if (!event.as<ShotEvent>() || event.event_id.size() > MAX_ID || event.match_id.empty()) return false;
  if (match_id_.empty()) match_id_ = event.match_id;
  if (event.match_id != match_id_ || seen_.size() >= MAX_SHOTS) return false;
  if (!seen_.insert(event.event_id).second) return false;
  cue.emit(event);
  return true;
}

}  // namespace zrv
