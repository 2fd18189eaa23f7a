#include "client/effects/combat_audio.h"

#include <algorithm>
#include <array>
#include <string>

#include "base/names.h"
#include "engine/scene/camera.h"
#include "engine/scene/stage.h"
#include "engine/sound/sound.h"

namespace zrv {
namespace {

struct Cue {
  std::string_view id;
  float volume_db, reach, unit_size, lowest_pitch, highest_pitch;
};
// clang-format off
constexpr std::array<Cue, 12> CUES{{
    // id               volume  reach  unit  pitch
    {"rifle",            -4.0f, 70.0f,  6.0f, 0.94f, 1.06f},
    {"sidearm",          -4.0f, 70.0f,  6.0f, 0.94f, 1.06f},
    {"close",             0.0f, 70.0f, 14.0f, 0.97f, 1.02f},
    {"objective",        -8.0f, 30.0f,  6.0f, 0.94f, 1.06f},
    {"reload",           -8.0f, 30.0f,  6.0f, 0.94f, 1.06f},
    {"footstep",         -8.0f, 30.0f,  6.0f, 0.94f, 1.06f},
    {"shell",            -8.0f, 30.0f,  6.0f, 0.94f, 1.06f},
    {"impact_concrete",  -8.0f, 30.0f,  6.0f, 0.94f, 1.06f},
    {"phone_dial",       -8.0f, 30.0f,  6.0f, 0.94f, 1.06f},
    {"kill_confirm",     -8.0f, 30.0f,  6.0f, 0.94f, 1.06f},
    {"hitmarker",        -8.0f, 30.0f,  6.0f, 0.94f, 1.06f},
    {"hit_taken",        -4.0f, 30.0f,  6.0f, 0.90f, 1.10f},
}};
// clang-format on

constexpr double WALL_REACH = 30.0;  // metres; of "impact_concrete"
constexpr double TAIL = 0.08;        // seconds in which a voice makes room

SoundPtr sound_of(const std::string& id, Sounds& sounds, Random& random) {
  if (id == "close")
    if (SoundPtr blast = sounds.load_take("shotgun_blast", random)) return blast;
  return sounds.load_take(id, random);
}

}  // namespace

bool ZrvCombatAudio::confirmed_shot(const ShotEvent& shot) {
  const bool carried =
      shot.weapon_id == Cause::sidearm || shot.weapon_id == Cause::rifle || shot.weapon_id == Cause::close;
  return carried && play_cue(text(shot.weapon_id), shot.origin);
}

void ZrvCombatAudio::make_room() {
  std::erase_if(voices_, [](const auto& voice) { return !voice; });
  while (voices_.size() >= MAX_VOICES) {
    voices_.front()->voice.stop(TAIL);
    voices_.front()->free_later();
    voices_.pop_front();
  }
}

bool ZrvCombatAudio::play_cue(std::string_view id, const Vec3& at) {
  const auto* cue = std::ranges::find(CUES, id, &Cue::id);
  if (!enabled_ || cue == CUES.end()) return false;
  make_room();
  SoundPtr sound = sound_of(std::string(id), services_.sounds, random_);
  if (!sound) return false;
  const VoiceSettings how{.volume_db = cue->volume_db,
                          .pitch = static_cast<float>(random_.real(cue->lowest_pitch, cue->highest_pitch)),
                          .place = SoundPlace{.unit_size = cue->unit_size, .max_distance = cue->reach}};
  auto& voice = add<SoundPlayer3D>(std::string(id), services_.mixer, std::move(sound), how);
  voice.set_position(Vec3f(at));
  voice.play();
  voice.frees_itself = true;
  voices_.emplace_back(voice);
  return true;
}

void ZrvCombatAudio::strike_wall(const Vec3& at) {
  constexpr double MOMENT = 0.07;  // seconds
  const Camera* camera = camera_of(*this);
  const bool nearby = !camera || glm::distance(Vec3(camera->world_position()), at) < WALL_REACH;
  if (enabled_ && nearby) strikes_.push_back({at, MOMENT});
}

void ZrvCombatAudio::on_frame(double seconds) {
  for (Strike& strike : strikes_) strike.wait -= seconds;
  for (; !strikes_.empty() && strikes_.front().wait <= 0.0; strikes_.pop_front())
    play_cue("impact_concrete", strikes_.front().at);
}

void ZrvCombatAudio::shutdown() {
  enabled_ = false;
  for (const auto& voice : voices_)
    if (voice) voice->voice.stop();
  voices_.clear();
  strikes_.clear();
}

}  // namespace zrv
