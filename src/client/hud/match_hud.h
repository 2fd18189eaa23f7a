// All that lies over a match: what the player has to know, and on touchscreens what he plays with.
//
//   auto& hud = ui.add<ZrvMatchHud>(services, router, /*practice=*/true);
//   each tick:  hud.bind(match, fighter);
// What happens between ticks is told by the calls below, and shown in the same frame.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/hud/hud_nodes.h"
#include "client/narrator/feed_entry.h"

namespace zrv {

class ZrvMatchDirector;

class ZrvMatchHud : public Control {
 public:
  // Covers its parent. All of it outlives the HUD.
  ZrvMatchHud(const Services& services, ZrvInputRouter& router, bool practice);
  std::string_view type_name() const override { return "ZrvMatchHud"; }

  Signal<> menu_requested;
  Signal<> practice_skip_requested;

  // --- Each tick. Neither is kept. `fighter` is the player's; null while he has none.
  void bind(const ZrvMatch& match, const ZrvActor* fighter);
  // Rounds as the player has fired them, for the next bind(); -1: as the match knows them.
  int shown_ammo = -1;
  int shown_offhand_ammo = -1;
  // Where shots go, in parts of the screen. The crosshair follows.
  Vec2f aim{0.5f};
  // The lesson of a practice match.
  void set_practice_state(const PracticeState& state);

  // --- News, from whoever has them.
  // The player's shot met somebody, and dropped him.
  void hit_confirmed(bool kill = false);
  // Something hit the player, whose eye is there.
  void hit_from(const Vec3& world_origin, const Vec3& eye);
  // Enemies that fire are seen on the minimap for a moment.
  void note_enemy_fire(int actor_id);
  // A caption. Essential ones are also for players who have captions off.
  void announce(std::string text, double seconds = 2.0, bool essential = false);
  void feed(const FeedEntry& entry);
  void show_banner(std::string text, const Color& color);
  // How the match has ended, and the score below it. The announcer's captions no longer take its place.
  void show_outcome(std::string headline, const Color& color, std::string score, double seconds);
  // Shows what he has to say. He may go before the HUD.
  void bind_director(ZrvMatchDirector& director);
  // The player asks what there is to do where he stands.
  void inspect_objective(const ZrvMatch& match, const ZrvActor& fighter);

  // Where the HUD is read or pressed, in parts of the screen.
  std::vector<Rect> covered() const;

  // Lets go of everything that fingers hold: something else lies over the match.
  void clear_touch();
  // Off while something lies over the match: the movement pad hears fingers before that does.
  void set_pad_enabled(bool enabled);
  // Whether fingers play the match, with buttons on the screen.
  bool touch_device() const;
  ZrvHudWidgets::RoundButton& cover_button() { return nodes_.cover; }

 protected:
  void on_ready() override;
  void on_frame(double seconds) override;

 private:
  float hud_scale() const;  // as the player wants it
  void apply_presentation();
  void follow_health(const ZrvActor& fighter);
  void follow_device();
  void follow_aim(double seconds);
  LayoutInput layout_input() const;
  void layout_hud();

  const Services& services_;
  ZrvInputRouter& router_;
  const bool practice_;
  HudNodes nodes_;
  HudModel model_;
  PracticeState lesson_;
  RecentFire recent_fire_;
  Vec2f shown_aim_{0.5f};
  std::optional<LayoutInput> laid_out_;
  std::vector<Rect> covered_;  // since then, without the news
  bool over_ = false;          // he has been shown the outcome

  struct Life {
    int actor_id = 0;
    int life_id = 0;
    int health = 0;
    int max_health = 0;
  };
  Life life_;  // as of the last tick
};

}  // namespace zrv
