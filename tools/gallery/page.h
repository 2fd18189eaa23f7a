// A page with every control in every state, to be looked at and to be tested.
#pragma once

#include "engine/ui/ui_root.h"

namespace zrv {

struct GalleryScreen {
  const char* name;
  Vec2i pixels;
  float dpi;
  bool handheld;
};
inline constexpr GalleryScreen GALLERY_SCREENS[] = {
    {"desktop", {1280, 720}, 96.0f, false},
    {"phone", {1828, 822}, 320.0f, true},
    {"portrait", {822, 1828}, 320.0f, true},
};

// Fills the interface, which must stand in a tree. Its buttons are held, its fields written in.
void build_gallery(UiRoot& ui, float text_scale);

}  // namespace zrv
