#include "client/played/local_feel.h"

#include <algorithm>
#include <cmath>

#include "sim/actor/actor.h"

namespace zrv {

namespace {

constexpr double MAX_FRAME = 0.1;  // seconds; after a longer one the view has jumped anyway
constexpr double UNSEEN = 0.002;   // metres

}  // namespace

void ZrvLocalFeel::bind(const ZrvMatch* match, const ZrvActor* fighter) {
  if (match == match_ && fighter == fighter_) return;
  match_ = match;
  fighter_ = fighter;
  told_tick_ = 0;
  asked_ = loading_ = -1;
  told_fire_ = false;
  start();
}

void ZrvLocalFeel::start() {
  if (fighter_) {
    from_ = to_ = fighter_->position();
    life_ = fighter_->life_id;
  }
  offset_ = Vec3{0.0};
  shots_.clear();
  next_fire_tick_ = {};
  turns_ = {};
  dual_until_ = 0;
  last_hand_ = Hand::right;
  held_ = hands_full_ = false;
  put_off_.reset();
}

void ZrvLocalFeel::tick(const Vec3& from) {
  if (fighter_->life_id != life_) return start();
  if (fighter_->dual_until != dual_until_) {
    dual_until_ = fighter_->dual_until;
    turns_ = {};
    next_fire_tick_[Hand::left] = 0;
  }
  offset_ += to_ - from;  // so he is drawn where he was
  from_ = from;
  to_ = fighter_->position();
  if (glm::length(offset_) <= SNAP_DISTANCE && glm::distance(from_, to_) <= SNAP_DISTANCE) return;
  from_ = to_;
  offset_ = Vec3{0.0};
}

void ZrvLocalFeel::frame(double seconds, double tick_fraction) {
  ++frames_;
  fraction_ = std::clamp(tick_fraction, 0.0, 1.0);
  const double time = std::clamp(seconds, 0.0, MAX_FRAME);
  const double far = glm::length(offset_);
  const double left = far - std::min(far * (1.0 - std::exp(-CORRECTION_RATE * time)), MAX_GLIDE * time);
  offset_ *= left < UNSEEN ? 0.0 : left / far;
}

Vec3 ZrvLocalFeel::render_position() const {
  return fighter_ ? glm::mix(from_, to_, fraction_) + offset_ : Vec3{0.0};
}

}  // namespace zrv
