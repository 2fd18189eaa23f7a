#include "client/menu/flow_guard.h"

#include <algorithm>

namespace zrv {

bool FlowGuard::still_valid() const {
  if (state_.navigation != navigation_) return false;
  const std::string player = state_.player_id();
  const bool signed_in =
      !player.empty() && (needs_.may_change_player || (player_.empty() && needs_.may_sign_in));
  if (player != player_ && !signed_in) return false;
  if (needs_.player && player.empty()) return false;
  return std::ranges::all_of(needs_.controls, [](const auto& control) { return control && control->ui(); });
}

}  // namespace zrv
