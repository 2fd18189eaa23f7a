// Gets ready what matches show, so that none of them stops for something that is seen for the first time:
// reads all their files ahead, and draws each of the great models once, off the screen, as the player's
// quality has it. What is ready stays so until the program ends.
#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "base/main_loop.h"
#include "base/result.h"
#include "base/task.h"
#include "client/quality/quality.h"
#include "client/services.h"
#include "engine/scene/environment.h"
#include "engine/scene/node.h"

namespace zrv {

class Renderer;
class Stage;

class ZrvVisualAssets : public Node {
 public:
  // What no match can do without.
  static const std::array<std::string_view, 23> PATHS;
  // For reading, and once more for drawing. In ticks: a page that nobody sees has none.
  static constexpr std::int64_t DEADLINE = 30 * MainLoop::TICKS_PER_SECOND;

  using Cancelled = std::function<bool()>;
  // All of it outlives the node. Without a renderer nothing is drawn. `air` is that of the streets.
  ZrvVisualAssets(const Services& services, Renderer* renderer, const Environment& air);

  Signal<double> progress_changed;  // 0 to 1

  bool is_prepared(QualityTier tier) const { return prepared_[static_cast<std::size_t>(tier)]; }
  // Whoever comes while it is at work waits. Refusals: "asset_unavailable", "asset_invalid",
  // "preparation_timeout", "preparation_cancelled".
  Task<Result<>> prepare(Cancelled cancelled, QualityTier tier);

  // Whether the file has been read; otherwise that begins now, and `wait_for` tells of its end.
  virtual bool at_hand(const std::string& file);
  virtual Task<> wait_for(std::string file, Cancelled cancelled);

  // Whether all that waits does so for a lost connection; it goes on by itself.
  bool cut_off() const { return cut_off_; }

  // Starts reading, for whoever has time before somebody waits for it.
  virtual void read_ahead();

  // A line for whoever measures a start, in debug builds.
  void trace_stage(std::string_view stage, std::int64_t began_us, Json extra) const;

 protected:
  // Empty as long as it may go on.
  std::string_view stopped(const Cancelled& cancelled, std::int64_t deadline) const;
  void list_files();
  // With half of the progress.
  virtual Task<Result<>> read_files(Cancelled cancelled);
  bool preparing() const { return preparing_; }

  const Services services_;
  std::vector<std::string> files_;  // models and pictures, those of PATHS first
  std::vector<std::string> sounds_;
  bool cut_off_ = false;

 private:
  Task<Result<>> draw_once(Cancelled cancelled, QualityTier tier);
  Task<Result<>> draw_model(Stage& stage, std::string_view path, QualityTier tier);

  Renderer* const renderer_;
  const Environment air_;
  bool preparing_ = false;
  std::array<bool, 2> prepared_{};  // by tier
};

}  // namespace zrv
