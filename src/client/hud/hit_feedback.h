// What a fighter has to notice at once, around the middle of the screen: that he hit, and who hits him.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "base/clock.h"
#include "base/math.h"
#include "engine/ui/control.h"

namespace zrv {

// A cross for every hit; red, and longer, for a kill.
class HitMarker : public Control {
 public:
  explicit HitMarker(const Clock& clock);
  std::string_view type_name() const override { return "HitMarker"; }

  void hit(bool kill);
  bool shows_kill() const { return until_ms_ != 0 && kill_; }

 protected:
  void on_frame(double seconds) override;
  void on_draw(Canvas& canvas) override;

 private:
  const Clock& clock_;
  std::int64_t from_ms_ = 0;
  std::int64_t until_ms_ = 0;  // 0: nothing was hit
  bool kill_ = false;
};

// Arcs towards whoever hit the player. They stay where he is while the player turns.
class DamageMarks : public Control {
 public:
  explicit DamageMarks(const Clock& clock);
  std::string_view type_name() const override { return "DamageMarks"; }

  // How far from the middle of a screen of that size they are drawn.
  static float reach(const Vec2f& screen) { return radius(screen) + ARROW; }

  // From the eye to the source. `armored`: the armour took a part.
  void add_mark(const Vec3& to_source, bool armored);
  // Each frame.
  void turn(double view_yaw);

 protected:
  void on_draw(Canvas& canvas) override;

 private:
  struct Mark {
    double yaw;
    std::int64_t born;
    bool armored;
  };
  static constexpr float ARROW = 30.0f;
  static float radius(const Vec2f& screen) { return 0.32f * std::min(screen.x, screen.y); }
  void draw_mark(Canvas& canvas, const Mark& mark, float fade) const;

  const Clock& clock_;
  std::vector<Mark> marks_;  // oldest first
  double view_yaw_ = 0.0;
};

}  // namespace zrv
