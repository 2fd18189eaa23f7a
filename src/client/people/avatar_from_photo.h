// The player's own look: made from a photo on this device, which is neither kept nor sent, and stored here.
#pragma once

#include <optional>

#include "base/files.h"
#include "client/people/worn_look.h"
#include "engine/resources/image.h"

namespace zrv::ZrvAvatarFromPhoto {

// From the photo of a head and shoulders; any picture gives a valid look.
Avatar analyze(const Image& photo);
const Avatar& default_look();  // where the avatar creator starts

// Nothing when there is none, or a damaged one.
std::optional<WornLook> load_saved(const Files& files);
// False when the look isn't valid or couldn't be written; the one before stays then.
bool save(Files& files, const WornLook& look);

struct Region {
  int x, y, width, height;  // pixels
};
// Of each channel by itself. A likely colour when the region has no (skin-like) pixels.
Color median_color(const Image& image, const Region& region, bool skin_only = false);
bool looks_like_skin(const Color& color);

}  // namespace zrv::ZrvAvatarFromPhoto
