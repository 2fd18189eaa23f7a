#include "tools/headless_client/autopilot.h"

namespace zrv {

Command Autopilot::next(LiveMatch& live) {
  ++sequence_;
  ZrvActor* fighter = live.fighter();
  if (!fighter || !fighter->alive()) return ZrvRules::command(0, sequence_);
  Command command = live.world.bots.command(*fighter, live.next_tick(), false, nullptr);
  command.sequence = sequence_;
  return command;
}

}  // namespace zrv
