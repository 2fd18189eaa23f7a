#include "engine/sound/player.h"

namespace zrv {

void SoundVoice::play(double from_seconds) {
  stop();
  voice_ = mixer_.play(sound, settings, from_seconds);
}

void SoundVoice::stop(double fade_seconds) {
  mixer_.stop(voice_, fade_seconds);
  voice_ = VoiceId::none;
}

bool SoundVoice::update() {
  if (voice_ == VoiceId::none) return false;
  mixer_.change(voice_, settings);
  if (playing()) return false;
  voice_ = VoiceId::none;
  return true;
}

void SoundPlayer::on_frame(double) {
  const bool ended = voice.update();
  if (frees_itself && !voice.playing()) free_later();
  if (ended) finished.emit();
}

void SoundLoop::start() {
  if (!voice.sound) voice.sound = Sounds::looping(sounds_.load_sound(id_));
  voice.play();
  wanted_ = true;
}

void SoundLoop::end(double fade_seconds) {
  voice.stop(fade_seconds);
  wanted_ = false;
}

void SoundLoop::on_frame(double seconds) {
  if (wanted_ && !voice.sound) start();
  SoundPlayer::on_frame(seconds);
}

void SoundPlayer3D::play() {
  voice.settings.place->position = world_position();
  voice.play();
}

void SoundPlayer3D::on_frame(double) {
  voice.settings.place->position = world_position();
  const bool ended = voice.update();
  if (frees_itself && !voice.playing()) free_later();
  if (ended) finished.emit();
}

void play_once(Node& parent, std::string name, SoundMixer& mixer, SoundPtr sound, const Vec3f& at,
               const VoiceSettings& how) {
  if (!sound) return;
  auto& player = parent.add<SoundPlayer3D>(std::move(name), mixer, std::move(sound), how);
  player.set_position(at);
  player.play();
  player.frees_itself = true;
}

}  // namespace zrv
