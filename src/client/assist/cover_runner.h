// Moves the player's fighter to a place while he looks, aims and shoots as before. It only writes what his
// command says about moving, so the match takes it for his own steps.
#pragma once

#include <optional>
#include <vector>

#include "client/assist/cover_run_targets.h"

namespace zrv {

struct Command;

class CoverRunner {
 public:
  // Where he is running to.
  const std::optional<RunTarget>& destination() const { return destination_; }
  void start(const ZrvMatch& match, const ZrvActor& fighter, const RunTarget& target);
  void cancel();

  // Each tick. Ends when he is there, when there is no way, and as soon as the player moves by himself.
  void drive(Command& command, const ZrvMatch& match, const ZrvActor& fighter);

 private:
  std::vector<Vec3> way_to_destination(const ZrvMatch& match, const Vec3& from) const;
  bool arrived(const Vec3& at) const;
  void take_shortcut(const ZrvMatch& match, const Vec3& at);
  // False when he has been stuck twice.
  bool gets_on(const ZrvMatch& match, const Vec3& at);
  void steer(Command& command, const ZrvActor& fighter) const;

  std::optional<RunTarget> destination_;
  std::vector<Vec3> route_;  // the destination is the last
  Vec3 progress_at_{0.0};
  int progress_tick_ = 0;
  bool replanned_ = false;
};

}  // namespace zrv
