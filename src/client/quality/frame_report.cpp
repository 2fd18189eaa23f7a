#include "client/quality/frame_report.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <map>
#include <string>
#include <utility>

#include "client/quality/frame_profile.h"

namespace zrv {
namespace {

constexpr float HITCH_MS = 100.0f;
constexpr std::size_t MAX_BINS = 64;          // in a line
constexpr std::size_t MAX_LINE_BYTES = 1022;  // Android's log cuts longer ones
constexpr int LAST_CHUNK = 4095;

// To whole parts of one: 100 gives two digits.
double nearest(double value, double parts) {
  return std::floor(value * parts + 0.5) / parts;
}

// In a sorted list.
double value_at(const std::vector<float>& sorted, double part) {
  const auto at = static_cast<std::size_t>(static_cast<double>(sorted.size()) * part);
  return sorted[std::min(sorted.size() - 1, at)];
}

void add_callbacks(Json& figures, std::vector<float> ms) {
  if (ms.empty()) return;
  std::ranges::sort(ms);
  figures["process_callbacks_med_ms"] = nearest(value_at(ms, 0.5), 100);
  figures["process_callbacks_p95_ms"] = nearest(value_at(ms, 0.95), 100);
  figures["process_callbacks_max_ms"] = nearest(ms.back(), 100);
}

void add_frames(Json& figures, std::vector<float> ms) {
  std::ranges::sort(ms);
  const double median = value_at(ms, 0.5), slow = value_at(ms, 0.99);
  figures["frames"] = ms.size();
  figures["fps_med"] = nearest(1000.0 / std::max(median, 0.001), 10);
  figures["low1"] = nearest(1000.0 / std::max(slow, 0.001), 10);
  figures["frame_med_ms"] = nearest(median, 100);
  figures["frame_p99_ms"] = nearest(slow, 100);
  figures["frame_max_ms"] = nearest(ms.back(), 100);
  figures["hitches"] = std::ranges::count_if(ms, [](float one) { return one > HITCH_MS; });
}

// Lists of [length, how many], no longer than a line can take. `line` is what stands around them.
std::vector<Json> bins_by_line(const std::vector<std::int64_t>& interval_us, Json line) {
  std::map<std::int64_t, int> histogram;
  for (const std::int64_t us : interval_us) ++histogram[us];
  std::vector<Json> groups;
  Json& bins = line["bins"];
  for (const auto& [us, count] : histogram) {
    const Json bin = Json::array({std::to_string(us), count});
    bins.push_back(bin);
    if (bins.size() <= MAX_BINS && to_text(line).size() <= MAX_LINE_BYTES) continue;
    bins.erase(bins.size() - 1);
    groups.push_back(std::exchange(bins, Json::array({bin})));
  }
  groups.push_back(std::move(bins));
  return groups;
}

}  // namespace

FrameReport ZrvFrameProfile::take() {
  if (!enabled_) return {};
  const Window window = std::exchange(window_, {});
  const auto& [totals_us, frame_ms, callbacks_ms, unpaired, physics_frames, interval_us, invalid,
               first_end_us, last_end_us] = window;
  FrameReport report{.interval_us = interval_us.kept};
  report.figures = {
      {"profile_schema", 2},
      {"process_callbacks_samples", callbacks_ms.kept.size()},
      {"process_callbacks_unpaired", unpaired},
      {"process_callbacks_overflow", callbacks_ms.overflow},
      {"engine_process_held_max_ms", nearest(1e-3 * static_cast<double>(slowest_frame_.held_us), 100)},
      {"engine_physics_held_max_ms", nearest(1e-3 * static_cast<double>(slowest_tick_.held_us), 100)},
      {"interval_schema", 1},
      {"interval_session", session_},
      {"interval_window", std::to_string(++reports_)},
      {"interval_samples", interval_us.kept.size()},
      {"interval_overflow", interval_us.overflow},
      {"interval_invalid", invalid},
      {"interval_first_end_us", std::to_string(first_end_us)},
      {"interval_last_end_us", std::to_string(last_end_us)}};
  add_callbacks(report.figures, callbacks_ms.kept);
  if (frame_ms.kept.empty()) return report;
  add_frames(report.figures, frame_ms.kept);
  report.figures["phys_steps"] = physics_frames;
  for (const auto& [system, us] : totals_us)
    report.systems[system] =
        nearest(1e-3 * static_cast<double>(us) / static_cast<double>(frame_ms.kept.size()), 1000);
  return report;
}

std::vector<std::string> ZrvFrameProfile::interval_lines(FrameReport& report) {
  if (report.figures.empty()) return {};
  // The widest numbers that can occur, so that the right ones never lengthen a line.
  Json line{{"bins", Json::array()}, {"chunk", LAST_CHUNK}, {"chunks", LAST_CHUNK + 1}};
  for (const char* key :
       {"interval_first_end_us", "interval_invalid", "interval_last_end_us", "interval_overflow",
        "interval_samples", "interval_schema", "interval_session", "interval_window"})
    line[key] = report.figures[key];
  line["zrv_stage"] = "perf_intervals";
  const std::vector<Json> groups = bins_by_line(report.interval_us, line);
  report.figures["interval_chunks"] = line["chunks"] = groups.size();
  std::vector<std::string> lines;
  for (const Json& bins : groups) {
    line["chunk"] = lines.size();
    line["bins"] = bins;
    lines.push_back(to_text(line));
    assert(lines.back().size() <= MAX_LINE_BYTES && "Callback interval record exceeds Android print budget");
  }
  return lines;
}

}  // namespace zrv
