#include "client/hud/practice_flow.h"

namespace zrv {

bool ZrvPracticeFlow::record(Checkpoint checkpoint) {
  if (!state_.active || state_.complete() || checkpoint != state_.next()) return false;
  ++state_.done;
  return true;
}

bool ZrvPracticeFlow::finish() {
  if (!state_.complete()) return false;
  skip();
  return true;
}

}  // namespace zrv
