/*
 * Divides the safe area, less its margins, between two children: side by side when it is wider
 * than high, else one above the other.
 */
#include "client/shop/cosmetics/showcase.h"

#include "client/menu/ui_theme.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float GAP = 24.0f;
constexpr float SIDE = 24.0f, ABOVE = 16.0f;  // to the edges of the safe area
constexpr float UPPER = 0.4f;                 // of the height, for what is looked at

}  // namespace

Showcase::Showcase(std::string name, float share) : Control(std::move(name)), share_(share) {
  filter = Filter::ignore;
  fill_parent();
}

bool Showcase::low(const UiRoot& ui) {
  const Vec2f safe_area = ui.safe_area().size;
  // Larger texts count as a smaller screen: at scale 2, a width of 1280 is judged as 640.
  return ZrvUiTheme::compact(safe_area / ui.text_scale()) || safe_area.x < safe_area.y;
}

void Showcase::on_layout() {
  if (!ui() || controls().size() < 2) return;
  const Rect safe = ui()->safe_area();
  const Rect room{safe.at + Vec2f(SIDE, ABOVE), glm::max(safe.size - 2.0f * Vec2f(SIDE, ABOVE), Vec2f(0.0f))};
  Rect view = room, rest = room;
  if (room.size.x > room.size.y) {
    // With a share of 1.5 and a width of 1024, 1000 remain after the gap: 600 for the view, 400
    // for the rest.
    view.size.x = (room.size.x - GAP) * share_ / (1.0f + share_);
    rest.at.x = view.right() + GAP;
    rest.size.x = room.right() - rest.at.x;
  } else {
    view.size.y = (room.size.y - ABOVE) * UPPER;
    rest.at.y = view.bottom() + ABOVE;
    rest.size.y = room.bottom() - rest.at.y;
  }
  place(*controls()[0], view);
  place(*controls()[1], rest);
}

}  // namespace zrv
