#include "base/signal.h"

#include <algorithm>
#include <cassert>

namespace zrv {

void SignalHub::release() {
  if (--holders_ == 0) delete this;
}

void SignalHub::add(std::unique_ptr<Slot> slot) {
  slots_.push_back(std::move(slot));
  ++live_;
}

void SignalHub::remove(Slot* slot) {
  if (!open_) return;  // closing has destroyed the slot
  assert(slot->connected);
  slot->connected = false;
  --live_;
  stale_ = true;
  if (emissions_ == 0) sweep();
}

void SignalHub::close() {
  open_ = false;
  live_ = 0;
  if (emissions_ == 0) sweep();
}

std::size_t SignalHub::begin_emission() {
  hold();
  ++emissions_;
  return slots_.size();
}

void SignalHub::end_emission() {
  if (--emissions_ == 0 && (stale_ || !open_)) sweep();
  release();
}

// The destructor of something that a receiver captured may use this signal, so slots leave the list before
// they are destroyed.
void SignalHub::sweep() {
  stale_ = false;
  std::vector<std::unique_ptr<Slot>> gone;
  if (open_) {
    const auto first =
        std::stable_partition(slots_.begin(), slots_.end(), [](const auto& s) { return s->connected; });
    gone.assign(std::make_move_iterator(first), std::make_move_iterator(slots_.end()));
    slots_.erase(first, slots_.end());
  } else {
    gone.swap(slots_);
  }
}

void Connection::disconnect() {
  SignalHub* hub = std::exchange(hub_, nullptr);
  if (!hub) return;
  hub->remove(std::exchange(slot_, nullptr));
  hub->release();
}

}  // namespace zrv
