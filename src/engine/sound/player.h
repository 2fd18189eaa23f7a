// Nodes that sound: one plain, one that is heard from where it stands. Each plays one sound at a time.
#pragma once

#include <utility>

#include "base/signal.h"
#include "engine/scene/node3d.h"
#include "engine/sound/mixer.h"

namespace zrv {

// What both kinds share.
class SoundVoice {
 public:
  static constexpr double LEAVING = 0.4;  // seconds in which what goes with its node fades

  SoundVoice(SoundMixer& mixer, SoundPtr played, const VoiceSettings& how)
      : sound(std::move(played)), settings(how), mixer_(mixer) {}
  ~SoundVoice() { stop(); }
  SoundVoice(const SoundVoice&) = delete;
  SoundVoice& operator=(const SoundVoice&) = delete;

  SoundPtr sound;
  VoiceSettings settings;

  // Plays from there on, and cuts off what it played before.
  void play(double from_seconds = 0.0);
  void stop(double fade_seconds = 0.0);
  bool playing() const { return mixer_.playing(voice_); }
  double position_seconds() const { return mixer_.position_seconds(voice_); }

  // Hands changed settings on; true once when the sound has come to its end by itself.
  bool update();

 private:
  SoundMixer& mixer_;
  VoiceId voice_ = VoiceId::none;
};

class SoundPlayer : public Node {
 public:
  SoundPlayer(std::string name, SoundMixer& mixer, SoundPtr sound = nullptr, const VoiceSettings& how = {})
      : Node(std::move(name)), voice(mixer, std::move(sound), how) {}

  SoundVoice voice;
  bool frees_itself = false;  // once it is silent, so play first
  Signal<> finished;
  std::string_view type_name() const override { return "SoundPlayer"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return nullptr; }
  void on_leave() override { voice.stop(SoundVoice::LEAVING); }
  void on_frame(double) override;
};

// Plays a sound effect on and on, from when its file has come.
class SoundLoop : public SoundPlayer {
 public:
  SoundLoop(std::string name, SoundMixer& mixer, Sounds& sounds, std::string id, const VoiceSettings& how)
      : SoundPlayer(std::move(name), mixer, nullptr, how), sounds_(sounds), id_(std::move(id)) {}

  void start();
  void end(double fade_seconds);

 protected:
  void on_frame(double seconds) override;

 private:
  Sounds& sounds_;
  const std::string id_;
  bool wanted_ = false;
};

class SoundPlayer3D : public Node3D {
 public:
  // How far it carries stands in `how.place`; the position there follows the node.
  SoundPlayer3D(std::string name, SoundMixer& mixer, SoundPtr sound = nullptr, const VoiceSettings& how = {})
      : Node3D(std::move(name)), voice(mixer, std::move(sound), how) {
    if (!voice.settings.place) voice.settings.place = SoundPlace{};
  }

  SoundVoice voice;
  bool frees_itself = false;  // once it is silent, so play first
  Signal<> finished;
  void play();  // from where it stands
  std::string_view type_name() const override { return "SoundPlayer3D"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return nullptr; }
  void on_leave() override { voice.stop(SoundVoice::LEAVING); }
  void on_frame(double) override;
};

// Plays the sound once, from that place in the parent. Nothing without a sound.
void play_once(Node& parent, std::string name, SoundMixer& mixer, SoundPtr sound, const Vec3f& at,
               const VoiceSettings& how);

}  // namespace zrv
