// A place in what the graphics device has been told to do.
#pragma once

namespace zrv {

class GlFence {
 public:
  GlFence() = default;
  GlFence(const GlFence&) = delete;
  GlFence& operator=(const GlFence&) = delete;
  ~GlFence() { clear(); }

  // All that it has been told so far lies before the fence.
  void set();
  // Whether the device has come that far. Never waits for it.
  bool passed();

 private:
  void clear();

  void* sync_ = nullptr;
};

}  // namespace zrv
