// What is measured of an online match, for each player and for all together.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/json_fwd.h"

namespace zrv {

class ZrvActor;
class ZrvPredictionState;
struct Snapshot;

struct PlayerFigures {
  bool confirmed = false;           // has the match's confirmed result
  std::vector<std::string> losses;  // of the connection, in the middle of the match: the reasons
  std::string failure;              // why he gave up; empty: he didn't
  double seconds = 0.0;             // in the match
  double round_trip_ms = 0.0;
  int corrections = 0;  // that one could see
  double worst_correction_m = 0.0;
  int snapshots = 0;
  int snapshots_sent = 0;  // as their ticks tell
  std::int64_t bytes_down = 0;
  std::int64_t bytes_up = 0;

  void count(const Snapshot& snapshot);
  // Counts what was reconciled since the last call. That a fighter falls and starts anew is no correction.
  void count(const ZrvPredictionState& prediction, const ZrvActor& fighter);

 private:
  int first_tick_ = -1;
  int reconciled_ = 0;
};

Json summary(const std::vector<const PlayerFigures*>& players);

// Processor time that a process has used so far; 0 when there is none.
double processor_seconds(int process);

}  // namespace zrv
