// The check that a hero's files are whole and its model can do all that heroes do. Server and client run the
// same one: it reads what the model file says about itself, no picture of it is needed.
#pragma once

#include <optional>

#include "sim/heroes/catalog.h"

namespace zrv {

std::optional<HeroPackage> inspect_package(const HeroEntry& hero, const Resources& resources);

}  // namespace zrv
