// JSON values that keep their key order and tell whole numbers from reals.
// Headers that only name the type include <nlohmann/json_fwd.hpp> through json_fwd.h.
#pragma once

#include <nlohmann/json.hpp>

#include "base/json_fwd.h"
