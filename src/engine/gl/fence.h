// A place in what the graphics device has been told to do.
#pragma once

namespace zrv {

class GlFence {
 public:
  GlFence() = default;
  GlFence(const GlFence&) = delete;
  GlFence& operator=(const GlFence&) = delete;
  ~GlFence() { clear(); }

  // Puts the fence behind all that the device has been told so far.
  void set();
  // Whether the device has come that far. Never waits for it.
  bool passed();

 private:
  void clear();

  void* sync_ = nullptr;
};

}  // namespace zrv
