#include "client/menu/icons.h"

#include <gtest/gtest.h>

#include "sim/rules/call_ins.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

Drawing drawn(std::string_view icon) {
  Drawing drawing;
  Canvas canvas(drawing, shared_fonts(), 1.0f);
  ZrvHudWidgets::draw_icon(canvas, icon, {100.0f, 100.0f}, 50.0f, Color{});
  return drawing;
}

TEST(Icons, StayInsideTheirRadius) {
  const std::size_t dot = drawn("no such icon").vertices.size();
  EXPECT_GT(dot, 0u);
  std::vector<std::string_view> icons{"fire",   "grenade", "medkit", "view",  "aim",    "reload", "jump",
                                      "sprint", "info",    "menu",   "phone", "crouch", "mount"};
  for (const CallIn call : {CallIn::snitch, CallIn::homies, CallIn::driveby, CallIn::hero})
    icons.push_back(text(call));
  for (const std::string_view icon : icons) {
    const Drawing drawing = drawn(icon);
    EXPECT_NE(drawing.vertices.size(), dot) << icon << " is unknown";
    for (const CanvasVertex& vertex : drawing.vertices)
      EXPECT_LT(glm::distance(vertex.position, Vec2f(100.0f)), 52.0f) << icon;
  }
}

}  // namespace
}  // namespace zrv
