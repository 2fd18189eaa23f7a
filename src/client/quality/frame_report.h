// What ZrvFrameProfile found out in one window.
#pragma once

#include <cstdint>
#include <vector>

#include "base/json.h"

namespace zrv {

struct FrameReport {
  Json figures = Json::object();  // as they are printed; none when the profile is off
  Json systems = Json::object();  // average milliseconds in each frame, by system; none without frames
  std::vector<std::int64_t> interval_us;
};

}  // namespace zrv
