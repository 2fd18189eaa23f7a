#include "client/effects/gun_bursts.h"

#include "base/clock.h"

namespace zrv {
namespace {

constexpr std::int64_t BURST_IDLE_MS = 140;
constexpr double BURST_CHAIN_LEFT = 0.25;  // seconds before its end at which it starts again
constexpr double FADE = 0.025;             // seconds
constexpr float BURST_DB = -4.0f;

}  // namespace

void GunBursts::burst(int gunner, const Roar& roar, const Vec3f& at) {
  SoundPtr sound = services_.sounds.load_sound(roar.id);
  if (!sound) return gun_sound(at, roar.pitch);
  const auto [entry, fresh] = bursts_.try_emplace(gunner);
  Burst& burst = entry->second;
  if (fresh)
    burst.voice =
        &add<SoundPlayer3D>("Burst", services_.mixer, nullptr,
                            VoiceSettings{.place = SoundPlace{.unit_size = 9.0f, .max_distance = 110.0f}});
  SoundVoice& voice = burst.voice->voice;
  const bool runs_on = voice.sound == sound && voice.playing() &&
                       voice.position_seconds() < sound->seconds() - BURST_CHAIN_LEFT;
  voice.sound = std::move(sound);
  voice.settings.volume_db = BURST_DB + roar.volume_db;
  burst.voice->set_position(at);
  burst.last_shot_ms = services_.clock.ms();
  if (runs_on) return;
  voice.stop(FADE);
  burst.voice->play();
}

void GunBursts::gun_sound(const Vec3f& at, float pitch) {
  const VoiceSettings how{.volume_db = -4.0f,
                          .pitch = pitch * static_cast<float>(random_.real(0.97, 1.03)),
                          .place = SoundPlace{.unit_size = 8.0f, .max_distance = 90.0f}};
  play_once(*this, "Gun", services_.mixer, services_.sounds.load_sound("rifle"), at, how);
}

void GunBursts::on_frame(double) {
  const std::int64_t now = services_.clock.ms();
  for (auto& [gunner, burst] : bursts_)
    if (burst.voice->voice.playing() && now - burst.last_shot_ms > BURST_IDLE_MS)
      burst.voice->voice.stop(FADE);
}

}  // namespace zrv
