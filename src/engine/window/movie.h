// Records what is shown, for films and for comparing pictures: 30 a second of the game's time, however long
// each takes to draw. `clock` is that time, for the renderer and for a main loop if there is one.
#pragma once

#include <filesystem>
#include <utility>

#include "base/clock.h"

namespace zrv {

class Window;

class Movie {
 public:
  static constexpr int FRAMES_A_SECOND = 30;

  explicit Movie(std::filesystem::path folder) : folder_(std::move(folder)) {}

  const Clock& clock() const { return clock_; }
  int frames() const { return frames_; }
  // Writes frame-00001.png and so on, and moves the clock on. Call it after drawing, before present(). False
  // when the picture cannot be written.
  bool keep(const Window& window);

 private:
  std::filesystem::path folder_;
  ManualClock clock_;
  int frames_ = 0;
};

}  // namespace zrv
