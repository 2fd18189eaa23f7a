#include "client/hud/reload_ring.h"

#include <utility>

#include "client/menu/colors.h"

namespace zrv {

ReloadRing::ReloadRing() : Control("ReloadRing") {
  filter = Filter::ignore;
}

void ReloadRing::set_progress(float progress) {
  if (progress == progress_) return;
  progress_ = progress;
  queue_redraw();
}

Rect ReloadRing::word_place() const {
  constexpr Vec2f FROM{-46.0f, 47.0f}, SIZE{92.0f, 15.0f};
  return {rect().centre() + FROM, SIZE};
}

void ReloadRing::show_word(bool shown) {
  if (std::exchange(word_shown_, shown) != shown) queue_redraw();
}

void ReloadRing::on_draw(Canvas& canvas) {
  if (progress_ < 0.0f) return;
  constexpr float RADIUS = 34.0f;
  const Vec2f centre = size() * 0.5f;
  canvas.ring(centre, RADIUS, Color{0.0f, 0.0f, 0.0f, 0.45f}, 6.0f);
  canvas.arc(centre, RADIUS, Canvas::UPWARDS, Canvas::UPWARDS + progress_ * Canvas::WHOLE_TURN,
             ZrvHudWidgets::GOLD, 4.0f);
  if (!word_shown_) return;
  canvas.text(centre + Vec2f(0.0f, 58.0f), "RELOADING", Font{}.sized(15.0f), ZrvHudWidgets::GOLD,
              {Color{0.0f, 0.0f, 0.0f, 0.8f}, 4.0f}, Align::centre);
}

}  // namespace zrv
