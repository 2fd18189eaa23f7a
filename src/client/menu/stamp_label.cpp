#include "client/menu/stamp_label.h"

#include "client/device/version.h"
#include "engine/ui/label.h"

namespace zrv {

Label& stamp_label(Control& parent, const ZrvVersion& version, float font_size) {
  const std::string stamp = version.stamp();
  auto& label = parent.add<Label>("VersionStamp", stamp);
  label.apply_text(Font{.size = font_size});
  label.set_text_color(Color{0.95f, 0.94f, 0.9f, 0.72f});
  label.set_outline(Outline{.color = {0.0f, 0.0f, 0.0f, 0.7f}, .width = 3.0f});
  label.notes.accessible_name = "Game version " + stamp;
  return label;
}

}  // namespace zrv
