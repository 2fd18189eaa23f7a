#include "client/shell/curtain.h"

#include <utility>

#include "base/freed_memory.h"
#include "engine/render/renderer.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/pictures.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr int ABOVE_THE_HUD = 60;
constexpr Color NIGHT{0.03f, 0.035f, 0.045f};
constexpr double FADE_SECONDS = 0.3;

Label& add_line(Control& box, const char* name, std::string text, float size) {
  auto& line = box.add<Label>(name, std::move(text));
  line.apply_text(Font{.face = Face::display, .size = size});
  line.set_text_align(Align::centre);
  return line;
}

}  // namespace

Curtain::Curtain(const Services& services, Renderer& renderer, MatchView& view, Control& hud,
                 const ZrvMatch& match)
    : Control("Curtain"), renderer_(renderer), view_(view), hud_(hud) {
  view_.drawing = false;
  hud_.opacity = 0.0f;
  set_z(ABOVE_THE_HUD);
  fill_parent();
  add<ColorRect>("Night", NIGHT).fill_parent();
  auto& box = add<VBox>("Words");
  add_line(box, "Place", match.arena.map().place_name, 96.0f).set_text_color(Theme::GOLD);
  add_line(box, "Mode", services.texts.message(ZrvModes::display_name(match.mode)), 40.0f);
  box.centre_in_parent();
}

// The first picture of the match is drawn behind the curtain, too.
void Curtain::on_frame(double seconds) {
  if (!view_.drawing) {
    view_.drawing = renderer_.prepare(view_, view_);
    if (view_.drawing) hud_.opacity = 1.0f;
  } else if (!std::exchange(open_, true)) {
    filter = Filter::ignore_all;
    return_freed_memory();
    opened.emit();
  } else if ((opacity -= static_cast<float>(seconds / FADE_SECONDS)) <= 0.0f) {
    free_later();
  }
}

}  // namespace zrv
