/*
 * Simulates strands of hanging joints and writes them into the skeleton's bones. The constructor
 * gathers strands and leg bones from the rest pose. A frame then reads where the body has gone,
 * runs up to six short steps of fall(), hold_together() and settle(), and lets show() turn the
 * joints into bone poses. settle() has to come last: it restores the lengths that the other two
 * disturb, and takes the speed from `before`, which fall() has set.
 */
#include "client/people/hero_cloth.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <tuple>

namespace zrv {
namespace {

constexpr float LONGEST_STEP = 1.0f / 60.0f;  // seconds; longer ones would stretch the cloth
constexpr float JUMP = 1.0f;                  // metres in a frame: nobody swings after that

Vec3f unit(const Vec3f& v) {
  return glm::normalize(v);
}

}  // namespace

HeroCloth::HeroCloth(const Bones& bones) : Node3D("Cloth") {
  set_priority(Skeleton::PRIORITY + 1);
  const auto joint = [&](int bone) { return bones.list[static_cast<std::size_t>(bone)].global_rest.origin; };
  for (int strand = 0;; ++strand) {
    Strand made;
    const auto next = [&] {
      return bones.find("cloth_" + std::to_string(strand) + "_" + std::to_string(made.bones.size()));
    };
    for (int bone = next(); bone >= 0; bone = next()) {
      made.bones.push_back(bone);
      made.joints.push_back({joint(bone)});
    }
    // The numbering must have no gaps: a strand with fewer than two bones ends the search. The
    // next line also needs two joints to reckon from.
    if (made.bones.size() < 2) break;
    // The last segment is repeated once more: joints at heights 1.0 and 0.8 put the end at 0.6.
    // Without it the last bone would have nothing to point at.
    made.joints.push_back({2.0f * made.joints.back().rest - made.joints.rbegin()[1].rest});
    const Vec3f& top = made.joints.front().rest;
    made.out = unit({top.x, 0.0f, top.z});
    strands_.push_back(std::move(made));
  }
  for (const std::string side : {"_l", "_r"})
    for (const auto& [from, to, radius] :
         {std::tuple{"thigh", "calf", 0.125f}, {"calf", "foot", 0.105f}, {"foot", "ball", 0.08f}})
      if (const Limb limb{bones.find(from + side), bones.find(to + side), radius};
          limb.from >= 0 && limb.to >= 0)
        legs_.push_back(limb);
}

void HeroCloth::on_frame(double seconds) {
  auto* skeleton = dynamic_cast<Skeleton*>(parent());
  if (!skeleton || !on_screen()) {
    // Joints go stale while nobody sees them. This makes the next visible frame lay them out anew
    // rather than swing them from an old place.
    hangs_ = false;
    return;
  }
  const Transform body = skeleton->world_transform();
  for (Strand& strand : strands_) {
    strand.top = body.point(skeleton->global_pose(strand.bones.front()).origin);
    // A strand whose top has moved a metre or more starts again in its rest shape and without
    // speed; the others keep swinging.
    if (hangs_ && glm::distance(strand.top, strand.joints.front().at) < JUMP) continue;
    for (Joint& joint : strand.joints)
      joint = {joint.rest, strand.top + body.direction(joint.rest - strand.joints.front().rest)};
  }
  hangs_ = true;
  const std::vector<Ball> legs = legs_of(*skeleton, body);
  // A frame of 0.04 s gives ceil(2.4) = 3 steps. Above 0.1 s it stays at six, and the steps get
  // longer instead.
  const int steps = std::clamp(static_cast<int>(std::ceil(seconds / LONGEST_STEP)), 1, 6);
  for (int left = steps; seconds > 0.0 && left > 0; --left) {
    for (Strand& strand : strands_) {
      Vec3f& top = strand.joints.front().at;
      // Even shares of the way: with three steps it goes 1/3, then 1/2 of what is left, then all
      // of it, so the top ends exactly on the body.
      top = glm::mix(top, strand.top, 1.0f / static_cast<float>(left));
    }
    const float step = static_cast<float>(seconds) / static_cast<float>(steps);
    fall(body, step);
    hold_together(body);
    settle(body, legs, step);
  }
  for (const Strand& strand : strands_) show(strand, *skeleton, body);
}

std::vector<HeroCloth::Ball> HeroCloth::legs_of(const Skeleton& skeleton, const Transform& body) const {
  constexpr int PARTS = 4;
  // The radii are in the skeleton's units, so they grow with the body's scale, read off its y
  // axis.
  const float size = glm::length(body.basis[1]);
  std::vector<Ball> balls;
  for (const Limb& limb : legs_) {
    const Vec3f from = body.point(skeleton.global_pose(limb.from).origin),
                to = body.point(skeleton.global_pose(limb.to).origin);
    for (int i = 0; i < PARTS; ++i)
      balls.push_back({glm::mix(from, to, (static_cast<float>(i) + 0.5f) / PARTS), limb.radius * size});
  }
  return balls;
}

void HeroCloth::fall(const Transform& body, float seconds) {
  constexpr Vec3f GRAVITY(0.0f, -9.8f, 0.0f);
  constexpr float AIR = 1.6f, SHAPE = 5.0f;  // a second, a square second
  time_ += seconds;
  for (Strand& strand : strands_) {
    const Vec3f out = body.direction(strand.out);
    const Joint& top = strand.joints.front();
    for (std::size_t i = 1; i < strand.joints.size(); ++i) {
      Joint& joint = strand.joints[i];
      // Where the joint would be if the cloth were stiff. SHAPE only pulls it there, so gravity
      // and air still have their say.
      const Vec3f sewn = top.at + body.direction(joint.rest - top.rest);
      // Fast cloth flutters more: 0.25 at rest, 1.85 at 2 m/s. The phase differs from joint to
      // joint, so a strand ripples instead of swinging as one piece.
      const float wind = 0.25f + 0.8f * glm::length(joint.speed),
                  gust = wind * std::sin(7.3f * time_ + 1.9f * static_cast<float>(i) + 3.1f * strand.out.x);
      joint.speed += seconds * (GRAVITY - AIR * joint.speed + SHAPE * (sewn - joint.at) + gust * out);
      joint.before = joint.at;
      joint.at += joint.speed * seconds;
    }
  }
}

// Neighbours don't part: all strands are in one cloth.
void HeroCloth::hold_together(const Transform& body) {
  constexpr float STRETCHES = 1.1f;
  for (std::size_t s = 1; s < strands_.size(); ++s)
    for (std::size_t i = 1; i < strands_[s].joints.size(); ++i) {
      Joint &a = strands_[s - 1].joints[i], &b = strands_[s].joints[i];
      const float most = STRETCHES * glm::length(body.direction(b.rest - a.rest)),
                  apart = glm::distance(a.at, b.at);
      if (apart <= most) continue;
      // With a rest distance of 0.8 up to 0.88 is allowed; at 1.0 apart the excess is 0.12 and
      // each side gives 0.06. Here `apart` is greater than `most`, so it can't be zero.
      const Vec3f too_far = (b.at - a.at) * (1.0f - most / apart);
      a.at += 0.5f * too_far;
      b.at -= 0.5f * too_far;
    }
}

// From above: each joint at its distance from the last, and none in a leg.
void HeroCloth::settle(const Transform& body, const std::vector<Ball>& legs, float seconds) {
  constexpr float FASTEST = 9.0f;
  for (Strand& strand : strands_) {
    const Vec3f out = unit(body.direction(strand.out));
    for (std::size_t i = 1; i < strand.joints.size(); ++i) {
      Joint &joint = strand.joints[i], &above = strand.joints[i - 1];
      const float length = glm::length(body.direction(joint.rest - above.rest));
      const auto hold = [&] { joint.at = above.at + unit(joint.at - above.at) * length; };
      hold();
      // Measured from the way really made, so a joint that its length holds back doesn't gather
      // speed from gravity. It comes before the legs' push, which therefore flings nothing.
      joint.speed = (joint.at - joint.before) / seconds;
      if (const float fast = glm::length(joint.speed); fast > FASTEST) joint.speed *= FASTEST / fast;
      for (const Ball& leg : legs) {
        const Vec3f off = joint.at - leg.middle;
        // `aside` is already squared. With a radius of 0.1 and 0.06 to the side, room is 0.01 -
        // 0.0036 = 0.0064, so the ball's surface lies 0.08 ahead; a joint at 0.03 moves out by
        // 0.05.
        const float ahead = glm::dot(off, out), aside = glm::dot(off, off) - ahead * ahead,
                    room = leg.radius * leg.radius - aside;
        if (room <= 0.0f || ahead >= std::sqrt(room)) continue;
        // Always to the same side: a fast leg would come through otherwise.
        joint.at += out * (std::sqrt(room) - ahead);
        // Takes away just the speed into the leg; what leads outwards or along it stays.
        joint.speed -= out * std::min(0.0f, glm::dot(joint.speed, out));
      }
      // The push has changed the segment's length, and the next joint is measured from this one.
      hold();
    }
  }
}

void HeroCloth::show(const Strand& strand, Skeleton& skeleton, const Transform& body) {
  const Transform to_body = body.inverse();
  for (std::size_t i = 0; i < strand.bones.size(); ++i) {
    const Joint &joint = strand.joints[i], &next = strand.joints[i + 1];
    // The shortest turn from the segment's rest direction to its present one, both in the
    // skeleton's space. Laid over the rest basis, it adds no twist about the segment.
    const Quat turned(unit(next.rest - joint.rest), unit(to_body.direction(next.at - joint.at)));
    const Transform& rest = skeleton.bones().list[static_cast<std::size_t>(strand.bones[i])].global_rest;
    skeleton.set_global_pose(strand.bones[i], {glm::mat3_cast(turned) * rest.basis, to_body.point(joint.at)});
  }
}

}  // namespace zrv
