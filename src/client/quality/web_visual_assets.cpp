#include "client/quality/web_visual_assets.h"

#include <utility>

#include "base/content_parts.h"
#include "base/json.h"
#include "engine/resources/assets.h"
#include "engine/sound/sound.h"

namespace zrv {
namespace {

// Parts of the whole preparation; drawing takes the second half.
constexpr double DOWNLOAD = 0.25, READING = 0.25;
// How long one frame may read while somebody waits for it.
constexpr std::int64_t WAITED_FOR_US = 30'000;

}  // namespace

// Whoever asks is about to play on that street, so it is sent for.
bool ZrvWebVisualAssets::at_hand(const std::string& file) {
  static_cast<void>(arrived(part_of_street(file)));
  const Assets::State state = services_.assets.state(file);
  return state == Assets::State::ready || state == Assets::State::failed;
}

Task<> ZrvWebVisualAssets::wait_for(std::string file, Cancelled cancelled) {
  const std::string part = part_of_street(file);
  for (double there = arrived(part); there < 1.0 && !cancelled(); there = arrived(part)) {
    cut_off_ = is_cut_off(part);
    progress_changed.emit(there);
    co_await services_.loop.next_frame();
  }
  cut_off_ = false;
  if (!cancelled()) services_.assets.request(file);
  std::int64_t began_us = services_.clock.us();
  while (services_.assets.state(file) == Assets::State::loading && !cancelled()) {
    if (services_.clock.us() - began_us < WAITED_FOR_US) continue;
    co_await services_.loop.next_frame();
    began_us = services_.clock.us();
  }
}

void ZrvWebVisualAssets::read_ahead() {
  if (!std::exchange(reads_, true)) tasks_.run(read_all());
}

Task<Result<>> ZrvWebVisualAssets::read_files(Cancelled cancelled) {
  read_ahead();
  // There is no deadline for the download: slow connections take as long as they take.
  std::int64_t deadline = services_.loop.ticks() + DEADLINE;
  while (!read_) {
    if (progress_ < DOWNLOAD) deadline = services_.loop.ticks() + DEADLINE;
    cut_off_ = progress_ < DOWNLOAD && is_cut_off(std::string(MATCH_PART));
    if (const std::string_view code = stopped(cancelled, deadline); !code.empty()) co_return Failure{code};
    progress_changed.emit(progress_);
    co_await services_.loop.next_frame();
  }
  for (const std::string_view file : PATHS)
    if (services_.assets.state(file) != Assets::State::ready) co_return Failure{"asset_unavailable"};
  progress_changed.emit(DOWNLOAD + READING);
  co_return Result<>();
}

// False when nothing of it is left.
bool ZrvWebVisualAssets::read_on(std::size_t index) {
  if (index >= files_.size()) {
    static_cast<void>(services_.sounds.load(sounds_[index - files_.size()]));
    return false;
  }
  const std::string& file = files_[index];
  const std::int64_t began_us = services_.clock.us();
  services_.assets.request(file);
  const bool more = services_.assets.state(file) == Assets::State::loading;  // reads a piece
  spent_us_ += services_.clock.us() - began_us;
  if (!more)
    trace_stage("asset_preparation", services_.clock.us() - std::exchange(spent_us_, 0),
                {{"asset", file.substr(file.rfind('/') + 1)}, {"web_loader", "sync"}});
  return more;
}

Task<> ZrvWebVisualAssets::read_all() {
  const std::string part(MATCH_PART);
  while ((progress_ = DOWNLOAD * arrived(part)) < DOWNLOAD) co_await services_.loop.next_frame();
  list_files();
  const std::size_t count = files_.size() + sounds_.size();
  std::int64_t began_us = services_.clock.us();
  for (std::size_t done = 0; done < count;) {
    if (!read_on(done)) ++done;
    progress_ = DOWNLOAD + READING * static_cast<double>(done) / static_cast<double>(count);
    // Menus stay alive meanwhile.
    if (services_.clock.us() - began_us < (preparing() ? WAITED_FOR_US : 5'000)) continue;
    co_await services_.loop.next_frame();
    began_us = services_.clock.us();
  }
  read_ = true;
  while (arrived(std::string(VOICES_PART)) < 1.0) co_await services_.loop.next_frame();
  services_.sounds.look_again();
}

}  // namespace zrv
