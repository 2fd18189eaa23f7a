// Recorded movement: keys over time for bones and nodes.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math.h"

namespace zrv {

struct Clip {
  struct Track {
    enum class Kind { position, rotation, scale };

    std::string node;  // way from the player's root: "Model/GeneralSkeleton"; empty for the root itself
    std::string bone;  // empty: moves the node
    Kind kind = Kind::rotation;
    std::vector<float> times;  // ascending
    std::vector<Vec4f> keys;   // xyz, or a quaternion as x, y, z, w

    // Between keys rotations take the short way round. Before the first and after the last key nothing moves.
    Vec4f at(float time) const;
  };

  std::string name;
  float length = 0.0f;
  bool loop = false;
  std::vector<Track> tracks;

  // The time within [0, length]: round again when the clip loops, else held at the ends.
  float wrapped(float time) const;
};

using ClipPtr = std::shared_ptr<const Clip>;
// Clips by name, shared by all who play them.
using ClipLibrary = std::map<std::string, ClipPtr, std::less<>>;

// Null when there is none of that name.
inline ClipPtr find_clip(const ClipLibrary& clips, std::string_view name) {
  const auto at = clips.find(name);
  return at == clips.end() ? nullptr : at->second;
}

inline Quat rotation_of(const Vec4f& key) {
  return {key.w, key.x, key.y, key.z};
}
inline Vec4f key_of(const Quat& q) {
  return {q.x, q.y, q.z, q.w};
}

}  // namespace zrv
