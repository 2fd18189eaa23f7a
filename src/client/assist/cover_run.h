// For players who see their fighter from behind: rings on the ground show where he could go. Who chooses one
// twice is run there, and keeps aiming and shooting on the way.
//
// Stands in the stage of the match. While it is off it shows and does nothing.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

#include "client/assist/cover_runner.h"
#include "client/hud/round_button.h"
#include "client/input/input_router.h"
#include "client/played/played_match.h"
#include "client/services.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/text3d.h"
#include "engine/window/window.h"
#include "sim/bots/tuning.h"

namespace zrv {

class Control;
class Files;
class ScreenFrame;
class ZrvBots;

class ZrvCoverRun : public Node3D {
 public:
  static constexpr std::string_view PREFS_PATH = "cover_run.cfg";

  struct Around {
    const Services& services;
    ZrvInputRouter& router;
    const PlayedMatch& played;
    const Camera& camera;
    const Window& window;
    ZrvHudWidgets::RoundButton& toggle;  // the HUD's
  };
  // All of it outlives the node, which begins switched as the player left it.
  explicit ZrvCoverRun(const Around& around);

  // Each tick, right after the player's command was sampled.
  void drive(Command& command);

  // --- cover_run_settings.cpp: what is kept for later matches.
  bool enabled() const { return enabled_; }
  void set_enabled(bool enabled);
  // For the menu over the match. `practice_bots` is null online.
  void add_menu_options(ScreenFrame& frame, Control& box, ZrvBots* practice_bots);
  static Difficulty saved_difficulty(Files& files);
  static void save_difficulty(Files& files, Difficulty difficulty);

 protected:
  void on_frame(double seconds) override;
  bool on_input(const InputEvent& event) override;
  bool on_unhandled_input(const InputEvent& event) override;

 private:
  struct Marker {
    MeshNode* ring;
    MeshNode* arrow;
  };
  struct Press {
    Vec2f at;
    std::int64_t ms;
  };

  void show_switch();
  bool third_person() const { return around_.router.view_mode() == ViewMode::third_person; }
  bool active() const;
  void refresh_targets();
  const char* how_to_run() const;
  void present();
  void present_marker(const Marker& marker, const RunTarget& target, float pulse) const;

  // --- cover_run_choice.cpp
  Vec2f canvas() const;
  const RunTarget* pick(const Vec2f& at, float radius) const;
  bool choose(const Vec2f& at, float radius);
  bool choose_ahead();

  const Around around_;
  bool enabled_;
  CoverRunner runner_;
  std::vector<RunTarget> targets_;
  std::optional<RunTarget> selected_;  // chosen once; chosen again, he runs there
  std::map<int, Press> presses_;       // by finger
  int frames_ = 0;

  std::vector<MaterialPtr> looks_;
  std::array<Marker, MAX_RUN_TARGETS> markers_;
  Text3D& prompt_;
};

}  // namespace zrv
