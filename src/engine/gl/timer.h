// How long the graphics device works on a frame, told a few frames later so that nobody waits for it.
#pragma once

#include <array>
#include <cstddef>

#include "engine/gl/handle.h"

namespace zrv {

class GpuTimer {
 public:
  GpuTimer();

  void begin();
  void end();
  double ms() const { return ms_; }  // 0 where the device does not tell

 private:
  struct Query {
    GlQuery gl;
    bool waiting = false;
  };
  std::array<Query, 4> queries_;
  std::size_t next_ = 0;
  bool running_ = false;
  bool can_ = false;
  double ms_ = 0.0;
};

}  // namespace zrv
