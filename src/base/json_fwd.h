#pragma once

#include <nlohmann/json_fwd.hpp>

namespace zrv {

using Json = nlohmann::ordered_json;

}  // namespace zrv
