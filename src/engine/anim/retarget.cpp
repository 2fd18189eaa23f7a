#include "engine/anim/retarget.h"

namespace zrv {
namespace {

struct Rests {
  Transform parent, local, global;
};

Rests rests_of(const Bones& bones, int index) {
  const Bones::Bone& bone = bones.list[static_cast<std::size_t>(index)];
  const Transform parent =
      bone.parent < 0 ? Transform() : bones.list[static_cast<std::size_t>(bone.parent)].global_rest;
  return {parent, bone.rest.transform(), bone.global_rest};
}

Vec4f moved(const Vec4f& key, const Rests& from, const Rests& to) {
  const Vec3f shift = from.parent.point(Vec3f(key)) - from.parent.point(from.local.origin);
  return Vec4f(to.parent.inverse().point(to.global.origin + shift), 0.0f);
}

Vec4f turned(const Vec4f& key, const Rests& from, const Rests& to) {
  const Quat now = from.parent.rotation() * rotation_of(key);
  const Quat change = now * glm::inverse(from.global.rotation());
  return key_of(glm::normalize(glm::inverse(to.parent.rotation()) * change * to.global.rotation()));
}

}  // namespace

ClipPtr retarget(const Clip& clip, const Bones& from, const Bones& to, const std::string& node,
                 const std::function<std::string(const std::string&)>& renamed) {
  auto made = std::make_shared<Clip>();
  made->name = clip.name;
  made->length = clip.length;
  made->loop = clip.loop;
  for (const Clip::Track& track : clip.tracks) {
    const std::string name = track.bone.empty() ? std::string() : renamed(track.bone);
    const int source = from.find(track.bone), target = name.empty() ? -1 : to.find(name);
    if (source < 0 || target < 0) continue;
    Clip::Track& fitted = made->tracks.emplace_back(track);
    fitted.node = node;
    fitted.bone = name;
    const Rests a = rests_of(from, source), b = rests_of(to, target);
    for (Vec4f& key : fitted.keys) {
      if (track.kind == Clip::Track::Kind::position) key = moved(key, a, b);
      if (track.kind == Clip::Track::Kind::rotation) key = turned(key, a, b);
    }
  }
  return made;
}

}  // namespace zrv
