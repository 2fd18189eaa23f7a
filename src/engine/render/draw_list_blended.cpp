#include <algorithm>

#include "engine/render/draw_list.h"

namespace zrv {
namespace {

bool adds(const Batch& batch) {
  return batch.material->blend == Material::Blend::add;
}

// Orders far things before near ones, as each is mixed with what lies behind it.
bool comes_first(const Batch& one, const Batch& two) {
  const Material &a = *one.material, &b = *two.material;
  if (a.depth_test != b.depth_test) return a.depth_test;
  if (a.priority != b.priority) return a.priority < b.priority;
  const bool glow = adds(one) && !a.depth_test, other_glow = adds(two) && !b.depth_test;
  if (glow != other_glow) return glow;  // names stay readable over bodies that glow through walls
  return one.depth > two.depth;
}

}  // namespace

bool DrawList::share_a_call(const Blended& a, const Blended& b) {
  return a.look == b.look && a.batch.mesh == b.batch.mesh && a.batch.surface == b.batch.surface &&
         a.batch.pose == b.batch.pose && a.batch.mirrored == b.batch.mirrored &&
         a.batch.before_all == b.batch.before_all;
}

// Whether the picture depends on which is drawn first. Things that only add light come in any order.
bool DrawList::order_shows(const std::vector<const Blended*>& call, const Blended& next) {
  if (adds(call.front()->batch) && adds(next.batch)) return false;  // a call blends in one way
  return std::ranges::any_of(call, [&](const Blended* drawn) {
    const Box3 &a = drawn->place, &b = next.place;
    const Vec3f low = glm::max(a.low, b.low), high = glm::min(a.high, b.high);
    return low.x < high.x && low.y < high.y;
  });
}

void DrawList::collect_blended() {
  std::ranges::stable_sort(see_through_, comes_first, &Blended::batch);
  std::vector<std::vector<const Blended*>> calls;
  const auto call_for = [&](const Blended& item) -> std::vector<const Blended*>& {
    for (auto call = calls.rbegin(); call != calls.rend(); ++call) {
      if (share_a_call(*call->front(), item)) return *call;
      if (order_shows(*call, item)) break;
    }
    return calls.emplace_back();
  };
  for (const Blended& item : see_through_) call_for(item).push_back(&item);

  blended.clear();
  for (const std::vector<const Blended*>& call : calls) {
    Batch& batch = blended.emplace_back(call.front()->batch);
    batch.first = instances.size();
    if (call.size() > 1) batch.parts.clear();
    for (const Blended* item : call) {
      batch.detail = std::min(batch.detail, item->batch.detail);
      const auto from = blended_instances_.begin() + static_cast<std::ptrdiff_t>(item->first);
      instances.insert(instances.end(), from, from + static_cast<std::ptrdiff_t>(item->count));
    }
    batch.count = instances.size() - batch.first;
  }
  see_through_.clear();
  blended_instances_.clear();
  if (texts_) {
    texts_->atlas();  // takes in letters that were new in this frame
    texts_->drop_unused();
  }
}

}  // namespace zrv
