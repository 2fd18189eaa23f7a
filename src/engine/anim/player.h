// Plays one clip after another on the nodes and bones below its root.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/signal.h"
#include "engine/anim/pose.h"

namespace zrv {

class AnimationPlayer : public Node {
 public:
  // Animations advance after the frame steps of those who say what to play, and before the skeletons.
  static constexpr int PRIORITY = 200000;

  // `animated` is where the tracks' ways begin; the player's parent when null.
  explicit AnimationPlayer(std::string name = "AnimationPlayer", Node* animated = nullptr);

  // Clips of the library "zrv" are called "zrv/idle", those of the library "" by their own names.
  void add_library(std::string name, std::shared_ptr<const ClipLibrary> clips);
  ClipPtr clip(std::string_view name) const;  // null when unknown
  bool has(std::string_view name) const { return clip(name) != nullptr; }
  std::vector<std::string> clip_names() const;

  // Plays the clip from its start, fading out of the present pose within `fade` seconds. False for an unknown
  // clip.
  bool play(std::string_view name, float fade = 0.0f);
  void stop();  // holds the pose
  void pause(bool paused = true) { paused_ = paused; }
  void seek(float time);  // the pose follows at once
  float speed = 1.0f;

  const std::string& current() const { return current_; }  // also after it has ended
  bool playing() const { return playing_ && !paused_; }
  float time() const { return time_; }
  float length() const { return bound_ ? bound_.clip().length : 0.0f; }
  Signal<std::string> finished;

  // Advances at once, for whoever does so by hand; then also stop the automatic steps with
  // set_running(false).
  void advance(double seconds);

  std::string_view type_name() const override { return "AnimationPlayer"; }

 protected:
  void on_frame(double seconds) override { advance(seconds); }
  std::unique_ptr<Node> copy_self() const override { return copy_as<AnimationPlayer>(); }

 public:
  AnimationPlayer(const AnimationPlayer& other);

 private:
  struct Target {
    NodeRef<Node3D> node;
    int bone;
  };
  struct Library {
    std::string name;
    std::shared_ptr<const ClipLibrary> clips;
  };
  void bind(BoundClip& clip);
  int target_of(const Clip::Track& track);
  BonePose value_of(const Target& target) const;
  void show();

  NodeRef<> root_;
  std::vector<Library> libraries_;
  std::string current_;
  BoundClip bound_;
  std::vector<Target> targets_;
  Pose pose_;
  Pose from_;  // where the fade begins
  float time_ = 0.0f;
  float fade_ = 0.0f;
  float fade_left_ = 0.0f;
  bool playing_ = false;
  bool paused_ = false;
};

}  // namespace zrv
