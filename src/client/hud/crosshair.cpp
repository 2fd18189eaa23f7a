#include "client/hud/crosshair.h"

#include "engine/ui/canvas.h"

namespace zrv {

void ZrvCrosshair::on_draw(Canvas& canvas) {
  constexpr float INNER = 3.0f, OUTER = 8.0f;
  const Vec2f middle = size() * 0.5f;
  const auto arms = [&](const Color& color, float width) {
    for (const Vec2f& way : {Vec2f(-1, 0), Vec2f(1, 0), Vec2f(0, -1), Vec2f(0, 1)})
      canvas.line(middle + way * INNER, middle + way * OUTER, color, width);
  };
  arms(Color::hex(0x111820), 4.0f);
  arms(Color::hex(0xf2f4f7), 2.0f);
}

}  // namespace zrv
