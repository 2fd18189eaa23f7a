#include "client/link/combat_feedback.h"

namespace zrv {

void ZrvCombatFeedback::reset(std::string_view match_id) {
  if (match_id == match_id_) return;
  match_id_ = match_id;
  seen_.clear();
  shots_ = 0;
}

bool ZrvCombatFeedback::present(const ConfirmedEvent& event) {
  const bool shot = event.as<ShotEvent>();
  if ((shot && shots_ >= MAX_SHOTS) || !seen_.insert(event.event_id).second) return false;
  shots_ += shot;
  return true;
}

}  // namespace zrv
