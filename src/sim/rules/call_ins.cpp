/*
 * Decides whether a call-in may be used and when called homies leave.
 */
#include "sim/rules/call_ins.h"

#include "sim/rules/constants.h"

namespace zrv::ZrvRules {

bool call_in_ready(int streak, int used, CallIn kind) {
  // One bit for each kind: snitch 1, homies 2, driveby 4, hero 8, together 15.
  constexpr int ALL = 15;
  if (kind == CallIn::none || streak < 0 || used < 0 || used > ALL) return false;
  return (used & call_in_mask(kind)) == 0 && streak >= call_in_threshold(kind);
}

int homies_leave(int called_tick) {
  return called_tick + PHONE_TICKS + row(CallIn::homies).duration_ticks;
}

}  // namespace zrv::ZrvRules
