#include "client/quality/visual_assets.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <numbers>

#include "base/clock.h"
#include "base/features.h"
#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "client/quality/quality_profiles.h"
#include "client/quality/surface_finish.h"
#include "engine/render/renderer.h"
#include "engine/resources/assets.h"
#include "engine/scene/camera.h"
#include "engine/scene/light.h"
#include "engine/scene/stage.h"
#include "engine/scene/visual.h"
#include "engine/sound/sound.h"

namespace zrv {
namespace {

// Whatever lies there may be seen or heard in a match.
constexpr std::string_view FOLDERS[] = {"Art/Animations", "Art/Audio",    "Art/Block01", "Art/Brands",
                                        "Art/Characters", "Art/FX",       "Art/Heroes",  "Art/Props",
                                        "Art/Skins",      "Art/Vehicles", "Art/Weapons", "Audio"};

bool ends_with_any(std::string_view file, std::initializer_list<std::string_view> endings) {
  return std::ranges::any_of(endings, [&](std::string_view ending) { return file.ends_with(ending); });
}

// True while the block lasts, however it ends.
struct Busy {
  explicit Busy(bool& flag) : busy(flag) { busy = true; }
  ~Busy() { busy = false; }
  Busy(const Busy&) = delete;
  Busy& operator=(const Busy&) = delete;
  bool& busy;
};

std::unique_ptr<Stage> make_stage(const Environment& air) {
  constexpr float DOWN = -60.0f, ASIDE = -30.0f, DEGREE = std::numbers::pi_v<float> / 180.0f;
  auto stage = std::make_unique<Stage>("VisualPreparationViewport", 256, 144);
  *stage->environment = air;
  auto& sun = stage->add<Light>("Sun", Light::Kind::sun);
  sun.set_rotation(ASIDE * DEGREE, DOWN * DEGREE);
  sun.energy = 0.8f;
  sun.color = Color::hex(0xffe3b5);
  sun.shadows = true;
  auto& camera = stage->add<Camera>("Camera");
  camera.near = 0.01f;
  camera.far = 256.0f;
  camera.make_current();
  return stage;
}

void frame(Camera& camera, const Box3& box) {
  const float radius = std::max(0.1f, glm::length(box.size()) * 0.5f);
  const Vec3f middle = (box.low + box.high) * 0.5f;
  camera.set_position(middle + Vec3f(0.0f, 0.35f, 1.0f) * radius * 2.4f);
  camera.look_at(middle);
}

}  // namespace

// clang-format off
const std::array<std::string_view, 23> ZrvVisualAssets::PATHS{
    "Art/Block01/BroxBlock.scn",
    "Art/Props/PH4/Barrel_01/Barrel_01.gltf",
    "Art/Characters/Rocketbox/Male_Adult_10/Male_Adult_10.fbx",
    "Art/Characters/Rocketbox/Female_Adult_01/Female_Adult_01.fbx",
    "Art/Characters/Rocketbox/Female_Adult_04/Female_Adult_04.fbx",
    "Art/Characters/Rocketbox/Male_Adult_06/Male_Adult_06.fbx",
    "Art/Characters/Rocketbox/Male_Adult_04/Male_Adult_04.fbx",
    "Art/Characters/Rocketbox/Male_Adult_18/Male_Adult_18.fbx",
    "Art/Characters/Rocketbox/Male_Adult_17/Male_Adult_17.fbx",
    "Art/Characters/Rocketbox/Male_Adult_12/Male_Adult_12.fbx",
    "Art/Characters/Rocketbox/Male_Adult_09/Male_Adult_09.fbx",
    "Art/Weapons/rifle.glb",
    "Art/Weapons/sidearm.glb",
    "Art/Weapons/close.glb",
    "Art/Weapons/UGP/Pistol_1.fbx",
    "Art/Weapons/UGP/Pistol_2.fbx",
    "Art/Weapons/UGP/SubmachineGun_1.fbx",
    "Art/Weapons/UGP/AssaultRifle_2.fbx",
    "Art/Weapons/UGP/AssaultRifle_1.fbx",
    "Art/Weapons/UGP/AssaultRifle_4.fbx",
    "Art/Weapons/UGP/Shotgun_SawedOff.fbx",
    "Art/Weapons/UGP/Shotgun_1.fbx",
    "Art/Weapons/UGP/Shotgun_ShortStock.fbx",
};
// clang-format on

ZrvVisualAssets::ZrvVisualAssets(const Services& services, Renderer* renderer, const Environment& air)
    : Node("VisualAssets"), services_(services), renderer_(renderer), air_(air) {}

std::string_view ZrvVisualAssets::stopped(const Cancelled& cancelled, std::int64_t deadline) const {
  if (services_.loop.ticks() >= deadline) return "preparation_timeout";
  return cancelled && cancelled() ? "preparation_cancelled" : "";
}

Task<Result<>> ZrvVisualAssets::prepare(Cancelled cancelled, QualityTier tier) {
  const auto gone = [&] { return cancelled && cancelled(); };
  while (preparing_ && !gone()) co_await services_.loop.next_frame();
  if (gone()) co_return Failure{"preparation_cancelled"};
  if (is_prepared(tier)) co_return Result<>();
  const Busy busy(preparing_);
  Task<Result<>> reading = read_files(cancelled);
  Result<> result = co_await std::move(reading);
  if (result) {
    Task<Result<>> drawing = draw_once(cancelled, tier);
    result = co_await std::move(drawing);
  }
  if (result) prepared_[static_cast<std::size_t>(tier)] = true;
  co_return result;
}

bool ZrvVisualAssets::at_hand(const std::string& file) {
  services_.assets.request(file);
  return services_.assets.state(file) != Assets::State::loading;
}

Task<> ZrvVisualAssets::wait_for(std::string file, Cancelled cancelled) {
  while (services_.assets.state(file) == Assets::State::loading && !cancelled())
    co_await services_.loop.next_frame();
}

void ZrvVisualAssets::read_ahead() {
  if (files_.empty()) {
    list_files();
    services_.sounds.read_ahead(sounds_);
  }
  for (const std::string& file : files_) services_.assets.request(file);
}

void ZrvVisualAssets::list_files() {
  files_.assign(PATHS.begin(), PATHS.end());
  for (const std::string_view folder : FOLDERS)
    for (std::string& file : services_.files.list(folder)) {
      if (ends_with_any(file, {".ogg", ".wav", ".mp3"}))
        sounds_.push_back(std::move(file));
      else if (ends_with_any(file, {".glb", ".png", ".jpg", ".webp"}))
        files_.push_back(std::move(file));
    }
}

Task<Result<>> ZrvVisualAssets::read_files(Cancelled cancelled) {
  const std::int64_t deadline = services_.loop.ticks() + DEADLINE;
  read_ahead();
  const auto steps = static_cast<double>(2 * files_.size());
  for (std::size_t i = 0; i < files_.size(); ++i) {
    while (services_.assets.state(files_[i]) == Assets::State::loading) {
      if (const std::string_view code = stopped(cancelled, deadline); !code.empty()) co_return Failure{code};
      progress_changed.emit(static_cast<double>(i) / steps);
      co_await services_.loop.next_frame();
    }
    const bool ready = services_.assets.state(files_[i]) == Assets::State::ready;
    if (!ready && i < PATHS.size()) co_return Failure{"asset_unavailable"};
  }
  while (services_.sounds.reading_ahead()) {
    if (const std::string_view code = stopped(cancelled, deadline); !code.empty()) co_return Failure{code};
    co_await services_.loop.next_frame();
  }
  progress_changed.emit(0.5);
  co_return Result<>();
}

Task<Result<>> ZrvVisualAssets::draw_once(Cancelled cancelled, QualityTier tier) {
  const std::int64_t deadline = services_.loop.ticks() + DEADLINE;
  const NodeRef<Stage> stage(adopt(make_stage(air_)));
  Result<> result;
  for (std::size_t i = 0; result && i < PATHS.size(); ++i) {
    result = co_await draw_model(*stage, PATHS[i], tier);
    if (!result) break;
    if (const std::string_view code = stopped(cancelled, deadline); !code.empty()) result = Failure{code};
    progress_changed.emit(0.5 + 0.5 * static_cast<double>(i + 1) / static_cast<double>(PATHS.size()));
  }
  stage->free_later();
  co_return result;
}

// Draws a model first in small steps, then whole, in a frame of its own.
Task<Result<>> ZrvVisualAssets::draw_model(Stage& stage, std::string_view path, QualityTier tier) {
  const std::int64_t began = services_.clock.us();
  Node3D& shown = stage.adopt(services_.assets.model(path)->instance());
  if (path == PATHS.front()) shown.set_name("BlockPresentation");
  surface_finish().apply(shown);
  const std::vector<Visual*> seen = shown.all<Visual>();
  if (seen.empty() && !dynamic_cast<Visual*>(&shown)) co_return Failure{"asset_invalid"};
  frame(*stage.camera(), bounds_below(shown, stage));
  ZrvQualityProfiles quality;
  quality.apply(stage, tier, ZrvQualityProfiles::lean_requested(services_.features));
  stage.drawing = false;
  while (renderer_ && !renderer_->prepare(shown, stage)) co_await services_.loop.next_frame();
  stage.drawing = true;
  co_await services_.loop.next_frame();
  trace_stage("render_asset_drawn", began,
              {{"asset", path}, {"quality_tier", text(tier)}, {"graphical", renderer_ != nullptr}});
  shown.free_now();
  co_return Result<>();
}

void ZrvVisualAssets::trace_stage(std::string_view stage, std::int64_t began_us, Json extra) const {
  if (!services_.features.debug) return;
  const Clock& clock = services_.clock;
  extra["zrv_stage"] = stage;
  extra["duration_ms"] = static_cast<double>(clock.us() - began_us) / 1000.0;
  extra["at_us"] = clock.us();
  extra["frame"] = services_.loop.frames();
  extra["unix_ms"] = std::llround(clock.unix_seconds() * 1000.0);
  print_diagnostic(extra);
}

}  // namespace zrv
