#include "client/shell/performance_log.h"

#include <cmath>
#include <map>

#include "base/json.h"
#include "base/log.h"
#include "client/quality/frame_profile.h"
#include "client/quality/frame_report.h"
#include "client/shell/performance_override.h"
#include "engine/render/renderer.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr std::int64_t PAUSE_MS = 2000;
constexpr std::int64_t SETTLES_MS = 1500;  // before a world is turned

double rounded(double value, double parts) {
  return std::round(value * parts) / parts;
}

// With its keys in alphabetical order.
Json sorted(const Json& record) {
  return record.get<std::map<std::string, Json>>();
}

void add_feel(Json& figures, const ZrvLocalFeel::Stats& feel) {
  figures["shots_predicted"] = feel.shots_predicted;
  figures["shots_matched"] = feel.shots_matched;
  figures["shots_unpredicted"] = feel.shots_unpredicted;
  figures["pending_shots"] = feel.pending_shots;
  if (!feel.press_to_flash_frames.empty()) figures["press_to_flash_frames"] = feel.press_to_flash_frames;
  if (!feel.press_to_confirm_ms.empty()) figures["press_to_confirm_ms"] = feel.press_to_confirm_ms;
}

}  // namespace

PerformanceLog::PerformanceLog(const Services& services, const Watched& watched)
    : services_(services), watched_(watched) {
  if (!services.features.debug) return;
  services.profile.install_probes(watched.display.scene());
  if (Renderer* renderer = watched.display.renderer()) renderer->measures_device = true;
  watched.care.heat.source = [&files = services.user_files] { return PerformanceOverride::thermal(files); };
  next_ms_ = now_ms() + PAUSE_MS;
  frames_ = services.loop.frame.connect([this](double) { frame(); });
}

void PerformanceLog::frame() {
  services_.profile.frame();
  if (watched_.stage.match()) apply_override();
  if (now_ms() < next_ms_) return;
  next_ms_ = now_ms() + PAUSE_MS;
  print();
}

// Once in each match.
void PerformanceLog::apply_override() {
  Stage& world = watched_.stage.view();
  if (world_.get() != &world) {
    world_ = world;
    since_ms_ = now_ms();
    turned_ = false;
  }
  if (turned_ || now_ms() - since_ms_ <= SETTLES_MS) return;
  turned_ = true;
  PerformanceOverride::apply(services_.user_files, world, {watched_.care.frames, watched_.care.governor});
}

void PerformanceLog::print() {
  FrameReport report = services_.profile.take();
  const auto intervals = ZrvFrameProfile::interval_lines(report);
  Json line = figures();
  line.update(drawn());
  for (const auto& [key, value] : report.figures.items())
    if (!line.contains(key)) line[key] = value;
  print_diagnostic(sorted(line));
  print_diagnostic({{"net", sorted(network())}, {"sys", report.systems}, {"zrv_stage", "perf_detail"}});
  for (const std::string& interval : intervals) print_diagnostic(*parse_json(interval));
}

Json PerformanceLog::figures() const {
  const DeviceCare& care = watched_.care;
  const PlayedMatch* played = watched_.stage.match();
  return {{"zrv_stage", "perf"},
          {"screen", watched_.online ? watched_.online->screen() : ""},
          {"map", played ? played->match().map_id : ""},
          {"fps", care.frames.last_second()},
          {"level", care.governor.level()},
          {"max_fps", care.frames.most},
          {"thermal", care.heat.raw()},
          {"heat", care.heat.level()},
          {"nodes", watched_.display.tree().root().all().size()}};
}

Json PerformanceLog::drawn() const {
  const Renderer* renderer = watched_.display.renderer();
  const Renderer::Counters counters = renderer ? renderer->counters() : Renderer::Counters();
  const Stage* world = watched_.stage.match() ? &watched_.stage.view() : nullptr;
  return {{"gpu_ms", rounded(counters.gpu_ms, 100)},
          {"render_cpu_ms", rounded(counters.cpu_ms, 100)},
          {"draw_calls", counters.draws},
          {"objects", counters.objects},
          {"primitives", counters.triangles},
          {"tier", world ? world->tags.get<std::string>("zrv_quality_tier").value_or("") : ""},
          {"scale", world ? rounded(world->quality.scale, 100) : 1.0}};
}

Json PerformanceLog::network() {
  Json figures = Json::object();
  const PlayedMatch* played = watched_.stage.match();
  if (played) add_feel(figures, watched_.feel.stats());
  if (watched_.online) figures.update(watched_.online->figures());
  return figures;
}

}  // namespace zrv
