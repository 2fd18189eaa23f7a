#include "base/task.h"

#include <algorithm>

namespace zrv {

void TaskFrame::resume() {
  TaskFrame* frame = this;
  while (frame) {
    assert(!frame->running_);
    frame->running_ = true;
    frame->handle_.resume();
    frame = frame->finish_run();
  }
}

// Returns the coroutine that goes on now, if any. A running frame is never destroyed, so this one is still
// there.
TaskFrame* TaskFrame::finish_run() {
  assert(!running_);
  if (abandoned_) {
    handle_.destroy();
    return nullptr;
  }
  if (!done()) return nullptr;
  TaskFrame* waiter = std::exchange(waiter_, nullptr);
  if (keeper_) keeper_->forget(this);
  return waiter;
}

void TaskFrame::drop() {
  if (!running_) {
    handle_.destroy();
    return;
  }
  abandoned_ = true;
  waiter_ = nullptr;
  keeper_ = nullptr;
}

void Tasks::keep(TaskFrame* frame) {
  frame->set_keeper(this);
  frames_.push_back(frame);
}

void Tasks::forget(TaskFrame* frame) {
  frames_.erase(std::find(frames_.begin(), frames_.end(), frame));
  frame->drop();
}

void Tasks::clear() {
  while (!frames_.empty()) {
    TaskFrame* frame = frames_.back();
    frames_.pop_back();
    frame->drop();
  }
}

}  // namespace zrv
