// A page with every control in every state, to be looked at and to be tested.
#pragma once

#include "engine/ui/ui_root.h"

namespace zrv {

struct GalleryScreen {
  const char* name;
  Device device;
};
inline constexpr GalleryScreen GALLERY_SCREENS[] = {
    {"desktop", {}},
    {"phone", {.pixels = {1828, 822}, .dpi = 320.0f, .handheld = true}},
    {"portrait", {.pixels = {822, 1828}, .dpi = 320.0f, .handheld = true}},
};

// Fills the interface, which must stand in a tree. Its buttons are held, its fields written in.
void build_gallery(UiRoot& ui, float text_scale);

}  // namespace zrv
