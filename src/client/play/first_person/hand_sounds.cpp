#include "client/play/first_person/hand_sounds.h"

#include <algorithm>
#include <array>

#include "client/people/reload_path.h"
#include "engine/sound/sound.h"

namespace zrv {
namespace {

struct Cue {
  double from;  // of the progress
  std::string_view sound;
  float volume_db;
};
constexpr std::array<Cue, 3> RELOAD{
    {{0.0, "reload_out", -4.0f}, {0.45, "reload_in", -4.0f}, {0.7, "reload_charge", -4.0f}}};
constexpr std::array<Cue, 4> PHONE{{{0.0, "phone_dial", -6.0f},
                                    {0.3, "phone_ring", -9.0f},
                                    {0.62, "ui_click", -8.0f},
                                    {0.9, "phone_hangup", -8.0f}}};

template <std::size_t N>
int stage_at(const std::array<Cue, N>& cues, double progress) {
  int stage = -1;
  for (const Cue& cue : cues) stage += progress >= cue.from ? 1 : 0;
  return stage;
}

}  // namespace

double phone_progress(const ZrvActor& actor, double tick) {
  return std::clamp(1.0 - (actor.phone_until - tick) / ZrvRules::PHONE_TICKS, 0.0, 1.0);
}

HandSounds::HandSounds(const Services& services)
    : Node("HandSounds"),
      services_(services),
      steps_(add<SoundPlayer>("Steps", services.mixer, nullptr, VoiceSettings{.volume_db = -14.0f})) {}

void HandSounds::play(const std::string& id, float volume_db) {
  SoundPtr sound = services_.sounds.load_sound(id);
  if (!sound) return;
  auto& voice =
      add<SoundPlayer>(id, services_.mixer, std::move(sound), VoiceSettings{.volume_db = volume_db});
  voice.voice.play();
  voice.frees_itself = true;
}

// A player who comes in the middle of a reload hears only the part that is due.
std::optional<int> HandSounds::reload(const ZrvActor& actor, int tick) {
  const bool reloading = actor.alive() && actor.weapon.reload_until_tick > tick;
  const int stage = reloading ? stage_at(RELOAD, reload_progress(actor.weapon, tick)) : -1;
  const int before = std::exchange(reload_stage_, stage);
  if (stage <= before) return std::nullopt;
  const Cue& cue = RELOAD[static_cast<std::size_t>(stage)];
  play(std::string(cue.sound), cue.volume_db);
  return stage;
}

void HandSounds::phone(const ZrvActor& actor, int tick) {
  constexpr int CONNECTED = 2;
  const bool calling = actor.phone_until > tick && actor.phone_call != CallIn::none;
  const int stage = calling ? stage_at(PHONE, phone_progress(actor, tick)) : -1;
  if (stage <= std::exchange(phone_stage_, stage)) return;
  const Cue& cue = PHONE[static_cast<std::size_t>(stage)];
  const bool snitch = stage == CONNECTED && actor.phone_call == CallIn::snitch;
  play(snitch ? "snitch_ping" : std::string(cue.sound), cue.volume_db);
}

void HandSounds::walk(const ZrvActor& actor, double speed, double seconds) {
  if (!stride_.step(actor.grounded(), speed, seconds)) return;
  steps_.voice.sound = services_.sounds.load_take("footstep", random_);
  steps_.voice.settings.pitch = static_cast<float>(random_.real(0.9, 1.1));
  steps_.voice.play();
}

}  // namespace zrv
