// The picture that a look is made from.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "engine/resources/image.h"

namespace zrv {

// Upright, however the phone was held. Nothing for what is no picture, or too large a one.
std::optional<Image> load_photo(const std::string& path);

// How a JPEG wants to be turned, 1 to 8 as Exif numbers it; 1 where it doesn't say.
int photo_orientation(std::span<const std::uint8_t> jpeg);
Image upright(const Image& photo, int orientation);

}  // namespace zrv
