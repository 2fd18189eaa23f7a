// A window with all that is shown and heard in it. What the player does goes to the nodes, to the controls
// and back to the nodes; worlds are drawn, then the interface over them.
#pragma once

#include <memory>
#include <vector>

#include "base/features.h"
#include "base/main_loop.h"
#include "engine/scene/scene_tree.h"
#include "engine/sound/device.h"
#include "engine/text/fonts.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {

class Renderer;

class Display {
 public:
  // The window outlives it. Every kind will do; a headless one draws nothing.
  Display(Window& window, const Resources& files, const Features& features = build_features());
  ~Display();

  Window& window() { return window_; }
  SceneTree& tree() { return tree_; }
  const Fonts& fonts() const { return fonts_; }
  // Holds everything that is no control. Its nodes see input after those of the interface.
  Node& scene() { return scene_; }
  UiRoot& ui() { return ui_; }
  // Mixes what the scene's players play, as it is heard from where the camera of the window's world stands.
  SoundMixer& sound() { return sound_; }
  Renderer* renderer() const;  // null when nothing is drawn

  // Runs its part of every turn, and turns the loudspeaker on. What else listens to the loop is connected
  // before, to be served before.
  void follow(MainLoop& loop);

  // --- The parts, for programs that turn no loop.
  void serve_events();
  // `seconds` runs what moves by itself. The picture can be read until present().
  void draw(double seconds);
  void present() { window_.present(); }

 private:
  struct Gl;
  void fit_window();
  void move_ears();
  void regain_sound(double seconds);

  Window& window_;
  Features features_;
  Fonts fonts_;
  SoundMixer sound_;
  std::unique_ptr<SoundDevice> speaker_;
  double silent_ = 0.0;     // seconds since the speaker was lost
  double next_look_ = 0.0;  // for another one, in seconds of silence; 0: nobody misses it
  std::unique_ptr<Gl> gl_;
  SceneTree tree_;
  Node& scene_;
  UiRoot& ui_;
  std::vector<Connection> loop_;
};

}  // namespace zrv
