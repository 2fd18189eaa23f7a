/*
 * Places the arms and the weapon before the eye of a first-person view and freezes the arms in a
 * grip that fits the weapon's role and the field of view. profile works out the numbers; apply_to
 * puts them on the nodes.
 */
#include "client/play/first_person/first_person_framing.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "engine/anim/player.h"

namespace zrv::ZrvFirstPersonFraming {
namespace {

constexpr float SIZE = 0.8f;  // of the weapon

struct Row {
  Slot role;
  Vec3f grip;   // on the weapon
  float depth;  // metres before the eye
  std::string_view animation;
};
constexpr std::array<Row, 3> ROWS{{{Slot::rifle, {0, -0.095f, -0.06f}, 0.65f, "GripRifle"},
                                   {Slot::sidearm, {0, -0.066f, -0.028f}, 0.5f, "GripSidearm"},
                                   {Slot::close, {0, -0.09f, -0.03f}, 0.65f, "GripClose"}}};

struct Pose {
  AnimationPlayer* player = nullptr;
  std::string clip;
};

// Matches the end of the name, so a clip may carry a prefix; the first match wins, and no player
// means none was found.
Pose pose_below(const Node3D& arms, std::string_view ending) {
  for (AnimationPlayer* player : arms.all<AnimationPlayer>())
    for (std::string& name : player->clip_names())
      if (name.ends_with(ending)) return {player, std::move(name)};
  return {};
}

}  // namespace

std::optional<Profile> profile(Slot role, float fov) {
  const auto* row = std::ranges::find(ROWS, role, &Row::role);
  // Written as a negation so that NaN is refused too.
  if (row == ROWS.end() || !(fov >= 60.0f && fov <= 90.0f)) return std::nullopt;
  const Mat3 ahead = turn(std::numbers::pi_v<float>);
  // The half turn swaps front and back, so a grip at z = -0.06 comes nearer: 0.65 - 0.8 * 0.06 =
  // 0.602.
  const float depth = row->depth + SIZE * row->grip.z;
  // Grows with the view, which holds the grip at the same height in the picture: about -0.18 at 60
  // degrees, -0.24 at 75.
  const float grip = -depth * std::tan(glm::radians(fov) / 2.0f) * 0.52f;
  return Profile{.arms = {ahead * 1.15f, {0.08f, -2.12f, -0.42f}},
                 .weapon = {ahead * SIZE, {0.17f, grip - SIZE * row->grip.y, -row->depth}},
                 .animation = row->animation,
                 .pose_time = (fov - 60.0f) / 15.0f,
                 .field_of_view = fov};
}

bool apply_to(Node3D* arms, Node3D* weapon, Slot role, float fov) {
  const auto wanted = profile(role, fov);
  if (!wanted || !arms || !weapon || arms == weapon) return false;
  const Pose pose = pose_below(*arms, wanted->animation);
  // The last check before anything changes; a false result leaves both nodes as they were.
  if (!pose.player) return false;
  arms->transform = wanted->arms;
  weapon->transform = wanted->weapon;
  pose.player->play(pose.clip);
  pose.player->seek(wanted->pose_time);
  pose.player->pause();
  return true;
}

}  // namespace zrv::ZrvFirstPersonFraming
