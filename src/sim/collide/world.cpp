/*
 * Keeps the bodies by id and answers lines, box sweeps and overlaps. Fixed boxes are copied into a
 * tree, which the first query after a change rebuilds; all other bodies stand in a loose list with
 * their own copy of bounds and layers. Queries walk both through along or within, which filter by
 * layer and ignored ids and leave the exact test to a callback. Whatever changes a body must
 * therefore also mark the tree old or update its loose entry.
 */
#include "sim/collide/world.h"

#include <algorithm>
#include <cassert>

#include "sim/collide/gap.h"
#include "sim/collide/ray.h"
#include "sim/collide/sweep.h"

namespace zrv {
namespace {

// Decides where a body is filed. Its answer must stay the same from add to remove, or the body is
// sought in the wrong place.
bool in_tree(const Body& body) {
  return body.fixed && body.shape.kind == ShapeKind::box;
}

bool counts(const Body& body, Layers mask, CollisionWorld::Ignored ignored) {
  return (body.layers & mask) != 0 && std::find(ignored.begin(), ignored.end(), body.id) == ignored.end();
}

}  // namespace

BodyId CollisionWorld::add(const Body& body) {
  BodyId id = BodyId(bodies_.size());
  if (unused_.empty()) {
    // Growing may move all bodies, so a reference from body() must not be kept across an add.
    bodies_.emplace_back();
  } else {
    id = unused_.back();
    unused_.pop_back();
  }
  bodies_[int(id)] = body;
  // Whatever id the caller's body carried is replaced.
  bodies_[int(id)].id = id;
  if (in_tree(body)) {
    tree_is_old_ = true;
  } else {
    loose_.push_back({bounds_of(body), body.layers, id});
  }
  return id;
}

void CollisionWorld::remove(BodyId id) {
  if (in_tree(body(id))) {
    tree_is_old_ = true;
  } else {
    // Turns the reference back into a position, since erase needs an iterator.
    loose_.erase(loose_.begin() + (&loose(id) - loose_.data()));
  }
  // The blank slot still looks like a fixed box. Its id of none is what makes tree() skip it and
  // body() refuse it.
  bodies_[int(id)] = Body{};
  unused_.push_back(id);
}

void CollisionWorld::clear() {
  *this = {};
}

const Body& CollisionWorld::body(BodyId id) const {
  assert(int(id) >= 0 && int(id) < int(bodies_.size()) && bodies_[int(id)].id == id);
  return bodies_[int(id)];
}

void CollisionWorld::move(BodyId id, const Vec3& centre, double yaw) {
  // The tree holds copies and is not marked old here, so a fixed box would still be found at its
  // former place.
  assert(!body(id).fixed);
  Body& moved = bodies_[int(id)];
  moved.centre = centre;
  // The yaw replaces the old one: a box moved without a yaw turns back to 0.
  if (moved.shape.kind == ShapeKind::box) moved.axes = yaw_axes(yaw);
  loose(id).bounds = bounds_of(moved);
}

void CollisionWorld::set_layers(BodyId id, Layers layers) {
  assert(body(id).id == id);
  bodies_[int(id)].layers = layers;
  if (in_tree(body(id))) {
    // The copies in the tree carry layers too.
    tree_is_old_ = true;
  } else {
    loose(id).layers = layers;
  }
}

CollisionWorld::Loose& CollisionWorld::loose(BodyId id) {
  const auto found = std::find_if(loose_.begin(), loose_.end(), [id](const Loose& l) { return l.id == id; });
  assert(found != loose_.end());
  return *found;
}

const BoxTree& CollisionWorld::tree() const {
  // Several changes in a row cost one rebuild, paid by the next query.
  if (tree_is_old_) {
    std::vector<Body> boxes;
    for (const Body& body : bodies_)
      if (body.id != BodyId::none && in_tree(body)) boxes.push_back(body);
    tree_.build(std::move(boxes));
    tree_is_old_ = false;
  }
  return tree_;
}

// see(body) returns the part of the way that still matters; below 0 ends the search.
template <typename See>
void CollisionWorld::along(const Vec3& from, const Vec3& to, Layers mask, Ignored ignored, See&& see) const {
  const Line line(from, to - from);
  double part = 1.0;
  tree().along(line, [&](const Body& box) {
    // A box that is filtered out leaves part as it was, so it does not shorten the search.
    if (counts(box, mask, ignored)) part = see(box, line);
    return part;
  });
  for (const Loose& l : loose_) {
    if (part < 0.0) return;
    // Bounds entered exactly at part are still looked at, so that ray can settle ties.
    if ((l.layers & mask) == 0 || line.enters(l.bounds, part) > part) continue;
    const Body& body = bodies_[int(l.id)];
    if (counts(body, mask, ignored)) part = see(body, line);
  }
}

template <typename See>
void CollisionWorld::within(const Bounds& bounds, Layers mask, Ignored ignored, See&& see) const {
  tree().within(bounds, [&](const Body& box) {
    if (counts(box, mask, ignored)) see(box);
  });
  for (const Loose& l : loose_) {
    if ((l.layers & mask) == 0 || !l.bounds.meets(bounds)) continue;
    const Body& body = bodies_[int(l.id)];
    if (counts(body, mask, ignored)) see(body);
  }
}

void CollisionWorld::gather_near(const Vec3& centre, double reach, Layers mask) const {
  near_.clear();
  // Half the size of a fighter, widened by reach on all sides.
  const Vec3 size = Vec3{0.35, 0.9, 0.35} + reach;
  // The pointers lead into the tree or bodies_, so they must be gathered anew after the world
  // changes.
  within({centre - size, centre + size}, mask, {}, [this](const Body& body) { near_.push_back(&body); });
}

std::optional<RayHit> CollisionWorld::ray(const Vec3& from, const Vec3& to, Layers mask,
                                          Ignored ignored) const {
  const Body* hit = nullptr;
  RayEntry first{1.0, 0};
  along(from, to, mask, ignored, [&](const Body& body, const Line& line) {
    const RayEntry entry = ray_entry(body, line.from, line.way);
    // Equal entries go to the lower id, so the order of the walk does not matter. A surface met
    // exactly at the end of the line, at 1, still counts.
    if (entry.at < first.at || (entry.at == first.at && (!hit || body.id < hit->id))) {
      first = entry;
      hit = &body;
    }
    return first.at;
  });
  if (!hit) return std::nullopt;
  const Vec3 way = to - from;
  return RayHit{
      glm::length(way) * first.at, from + way * first.at, ray_normal(*hit, from, way, first), hit->id,
      hit->environment_kind,       hit->environment_id};
}

bool CollisionWorld::blocked(const Vec3& from, const Vec3& to, Layers mask, Ignored ignored) const {
  bool hit = false;
  along(from, to, mask, ignored, [&](const Body& body, const Line& line) {
    // A later miss would overwrite hit, so the search must end at the first success.
    hit = ray_entry(body, line.from, line.way).at <= 1.0;
    return hit ? -1.0 : 1.0;
  });
  return hit;
}

double CollisionWorld::sweep_box(const Vec3& size, double yaw, const Vec3& from, const Vec3& to, Layers mask,
                                 Ignored ignored) const {
  Body box;
  box.shape = box_shape(size);
  box.centre = to;
  box.axes = yaw_axes(yaw);
  const Bounds end = bounds_of(box);
  box.centre = from;
  const Bounds start = bounds_of(box);
  double free = 1.0;
  // The box does not turn on its way, so the bounds of both ends together cover all places
  // between.
  within({glm::min(start.low, end.low), glm::max(start.high, end.high)}, mask, ignored,
         [&](const Body& body) { free = std::min(free, box_sweep(box, to - from, body)); });
  return free;
}

bool CollisionWorld::box_overlaps(const Vec3& size, double yaw, const Vec3& centre, Layers mask,
                                  Ignored ignored) const {
  // With no way to go, a sweep gives 0 for an overlap and 1 otherwise.
  return sweep_box(size, yaw, centre, centre, mask, ignored) < 1.0;
}

bool CollisionWorld::capsule_overlaps(double radius, double height, const Vec3& centre, Layers mask,
                                      Ignored ignored) const {
  Body capsule;
  capsule.shape = capsule_shape(radius, height);
  capsule.centre = centre;
  const Vec3& half = capsule.shape.half;
  bool found = false;
  within(bounds_of(capsule), mask, ignored,
         [&](const Body& body) { found = found || gap(body, centre, {half.x, half.y}).distance < -TOUCH; });
  return found;
}

}  // namespace zrv
