// Icons, drawn in any colour and size.
#pragma once

#include <string_view>

#include "engine/ui/canvas.h"

namespace zrv::ZrvHudWidgets {

// "fire", "grenade", "medkit", "view", "aim", "reload", "jump", "sprint", "info", "menu", "phone", "crouch",
// "mount", "shield", and the call-ins under their own names: text(CallIn::snitch). A dot for anything else.
void draw_icon(Canvas& canvas, std::string_view icon, const Vec2f& centre, float radius, const Color& color);

}  // namespace zrv::ZrvHudWidgets
