// Where the time of a frame goes, in debug builds; in others every call is a single test. Whatever takes a
// part of the frame measures itself:
//
//   const auto measured = services.profile.measure("zones");  // until the end of the block
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/features.h"
#include "base/main_loop.h"
#include "base/signal.h"

namespace zrv {

class Node;
struct FrameReport;

class ZrvFrameProfile {
 public:
  static constexpr std::size_t MAX_SAMPLES = 4096;  // of each kind in a window

  // Make it before others hear the loop, or their part of its steps is left out.
  ZrvFrameProfile(MainLoop& loop, const Features& features);

  class Measured {
   public:
    // `profile` may be null: nobody measures.
    Measured(ZrvFrameProfile* profile, std::string_view system)
        : profile_(profile), system_(system), began_us_(profile ? profile->now() : 0) {}
    ~Measured() {
      if (profile_) profile_->add(system_, began_us_);
    }
    Measured(const Measured&) = delete;
    Measured& operator=(const Measured&) = delete;

   private:
    ZrvFrameProfile* profile_;
    std::string_view system_;
    std::int64_t began_us_;
  };
  [[nodiscard]] Measured measure(std::string_view system) { return {this, system}; }

  // For what doesn't last as long as a block.
  std::int64_t now() const { return enabled_ ? loop_.clock().us() : 0; }
  void add(std::string_view system, std::int64_t began_us) {
    if (enabled_) add_us(system, now() - began_us);
  }

  // --- For the one who reports. `frame` is to be called once in every frame.
  void frame() {
    if (enabled_) sample_frame();
  }
  // Below a node that lives as long as the program; they measure the steps of all nodes together.
  void install_probes(Node& owner);
  // Of the time since the last report.
  FrameReport take();
  // Every frame's length, as short lines of JSON. Tells the report how many there are.
  static std::vector<std::string> interval_lines(FrameReport& report);

 private:
  class PhysicsProbe;
  class FrameProbe;

  template <class T>
  struct Samples {
    std::vector<T> kept;
    int overflow = 0;
    void add(T sample) {
      if (kept.size() < MAX_SAMPLES)
        kept.push_back(sample);
      else
        ++overflow;
    }
  };
  struct Window {
    std::map<std::string, std::int64_t, std::less<>> totals_us;  // by system
    Samples<float> frame_ms;
    Samples<float> process_callbacks_ms;
    int process_callbacks_unpaired = 0;
    std::int64_t physics_frames = 0;
    Samples<std::int64_t> interval_us;
    int interval_invalid = 0;
    std::int64_t interval_first_end_us = 0;
    std::int64_t interval_last_end_us = 0;
  };
  // The longest step of the last second that is over.
  struct Slowest {
    void add(std::int64_t now_us, std::int64_t step_us);
    std::int64_t held_us = 0;
    std::int64_t growing_us = 0;
    std::int64_t second = 0;
  };
  struct Span {
    std::int64_t began_us;
    std::int64_t frame;
  };

  // Here, so that rooms without a window can measure themselves, too.
  void add_us(std::string_view system, std::int64_t us) {
    const auto at = window_.totals_us.find(system);
    if (at != window_.totals_us.end())
      at->second += us;
    else
      window_.totals_us.emplace(system, us);
  }
  void sample_frame();
  void begin_step(Slowest* step);
  void open_callbacks();
  void close_callbacks();

  MainLoop& loop_;
  const bool enabled_;
  std::string session_;
  int reports_ = 0;
  Window window_;
  std::optional<std::int64_t> last_frame_us_;
  std::int64_t last_physics_frame_ = 0;
  std::optional<std::int64_t> tick_began_us_;
  std::optional<Span> callbacks_;
  Slowest slowest_tick_, slowest_frame_;
  Slowest* step_ = nullptr;  // that is running
  std::int64_t step_began_us_ = 0;
  std::array<Connection, 3> steps_;
};

}  // namespace zrv
