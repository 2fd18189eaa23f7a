#include "client/hud/caption_line.h"

#include <utility>

#include "client/hud/hud_label.h"

namespace zrv {

CaptionLine::CaptionLine(const Clock& clock) : Label("Caption", {}, TextTier::caption), clock_(clock) {
  set_text_align(Align::centre);
  set_wrap(Wrap::words);
  set_outline(HUD_OUTLINE);
}

void CaptionLine::announce(std::string text, double seconds, bool essential) {
  if (!enabled_ && !essential) return;
  essential_ = essential;
  until_ms_ = clock_.ms() + static_cast<std::int64_t>(seconds * 1000.0);
  set_text(std::move(text));
}

void CaptionLine::set_captions(bool enabled) {
  enabled_ = enabled;
  if (!enabled && !essential_) set_text({});
}

void CaptionLine::on_frame(double /*seconds*/) {
  if (clock_.ms() > until_ms_) set_text({});
}

}  // namespace zrv
