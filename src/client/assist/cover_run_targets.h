// Where the cover run can take the player.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "base/math.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

struct RunTarget {
  enum class Kind : std::uint8_t { low, high, zone, weapon };  // the first two are cover

  Kind kind = Kind::low;
  int id = 0;  // among those of its kind
  Vec3 position{0.0};
  Vec3 facing{0.0};  // of cover: out over it; else zero

  bool is_cover() const { return kind <= Kind::high; }
  bool same(const RunTarget& other) const { return kind == other.kind && id == other.id; }
};

inline constexpr std::size_t MAX_RUN_TARGETS = 10;

// The best around him, among what `sees` says yes to, and always those that the player has chosen.
std::vector<RunTarget> find_run_targets(const ZrvMatch& match, const ZrvActor& fighter,
                                        const std::function<bool(const Vec3&)>& sees,
                                        std::span<const RunTarget> chosen = {});

}  // namespace zrv
