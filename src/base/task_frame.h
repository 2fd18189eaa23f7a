// The part of a coroutine that does not depend on its result: who waits for it, who keeps it, how it goes on.
#pragma once

#include <coroutine>
#include <utility>

namespace zrv {

class Tasks;

class TaskFrame {
 public:
  TaskFrame() = default;
  TaskFrame(const TaskFrame&) = delete;
  TaskFrame& operator=(const TaskFrame&) = delete;

  // Runs on to the next wait, and then whoever waited for the end. The frame may be gone afterwards.
  void resume();

  // For `await_suspend`: false when the coroutine shall go on at once. One whose owner died while it ran
  // stops at its next wait, ready or not. After true the awaiter may only note whom to resume, and
  // nobody may resume before `await_suspend` has returned.
  bool pause(bool ready) {
    if (ready && !abandoned_) return false;
    running_ = false;
    return true;
  }

  bool done() const { return handle_.done(); }
  void set_waiter(TaskFrame* waiter) { waiter_ = waiter; }
  void set_keeper(Tasks* keeper) { keeper_ = keeper; }

  // Destroys the coroutine with all that it waits for; at its next wait if it is running now.
  void drop();

 protected:
  void set_handle(std::coroutine_handle<> handle) { handle_ = handle; }

 private:
  TaskFrame* finish_run();

  std::coroutine_handle<> handle_;
  TaskFrame* waiter_ = nullptr;
  Tasks* keeper_ = nullptr;
  bool running_ = true;  // it starts at once
  bool abandoned_ = false;
};

}  // namespace zrv
