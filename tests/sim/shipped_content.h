// What the game ships, read once for all tests.
#pragma once

#include "base/resources.h"
#include "sim/content.h"

namespace zrv {

inline const Content& shipped_content() {
  static const Resources resources = shipped_resources();
  static const Content content(resources);
  return content;
}

}  // namespace zrv
