#include "client/world/menu_backdrop.h"

#include <cmath>

#include "base/math.h"
#include "client/world/night_crew.h"
#include "engine/resources/assets.h"
#include "engine/ui/pictures.h"

namespace zrv {

ZrvMenuBackdrop::ZrvMenuBackdrop(Assets& assets) : Control("MenuBackdrop") {
  filter = Filter::ignore_all;
  fill_parent();
  const TexturePtr street = assets.exists(STREET) ? assets.texture(STREET) : nullptr;
  assets.forget(STREET);  // a match needs the memory: the picture goes with the menus
  if (!street) {
    add<NightCrew>(assets);
    return;
  }
  picture_ = &add<Picture>("Street", street, Picture::Fit::cover);
  picture_->pivot = Vec2f(0.0f);
}

void ZrvMenuBackdrop::on_frame(double seconds) {
  elapsed_ += seconds;
  move();
}

// Always larger than the screen, so that no edge is ever seen.
void ZrvMenuBackdrop::move() {
  if (!picture_) return;
  const double zoom = 1.06 + 0.03 * std::sin(0.08 * elapsed_);
  const Vec2 place{0.5 + 0.35 * std::sin(0.05 * elapsed_), 0.5 + 0.2 * std::sin(0.13 * elapsed_)};
  picture_->scale = static_cast<float>(zoom);
  picture_->set_rect({-size() * Vec2f((zoom - 1.0) * place), size()});
}

}  // namespace zrv
